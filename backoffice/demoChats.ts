/**
 * The chats that are in the inbox when the demo starts. A line begins with its sender: "<" the customer, ">"
 * staff, "*" the AI assistant, "!" an event on the website. "~ 90" is a pause of 90 minutes. Words in “ ” at
 * the start quote an earlier message, an emoji in { } at the end is a reaction, and [Kaju Katli] becomes the
 * product's current price. "photo", "voice" and "document" send a file.
 */
export type DemoChat = {
  /** The index of a regular customer, or the name of a person whom the shop does not know. */
  who: number | string;
  on?: 'website' | 'instagram';
  /** How many minutes ago the last message was sent. */
  ago: number;
  unread?: number;
  /** The id of the employee who looks after the chat. */
  assigned?: number;
  isAi?: boolean;
  tags?: string;
  stage?: string;
  /** Which of the business's numbers the chat is on: 1 is the shop's, 2 is for wholesale. */
  account?: number;
  lines: string;
};

export const DEMO_CHATS: DemoChat[] = [
  {
    who: 5,
    ago: 3,
    unread: 2,
    stage: 'repeat_customer',
    lines: `
> Namaste Sunita ji, Diwali ke liye naye gift box aa gaye hain 🪔 {❤️}
< photo Kaju Katli | Yeh wali katli fresh hai na?
> “Yeh wali katli fresh hai na?” Ji bilkul, aaj subah hi bani hai. [Kaju Katli]
~ 1500
< Namaste 🙏 kal beti ka janamdin hai
< 500g kaju katli aur 1 kg motichoor ladoo chahiye, shaam 6 baje tak mil jayega?`,
  },
  {
    who: 0,
    ago: 11,
    unread: 1,
    account: 2,
    assigned: 2,
    stage: 'wholesale',
    lines: `
< We have a wedding on Saturday, 450 guests. Need the rate for 25 kg Motichoor Ladoo and 15 kg Kaju Katli, packed in 250g boxes with the family's name on top.
> Motichoor Ladoo [Motichoor Ladoo], Kaju Katli [Kaju Katli]. Above 20 kg we deliver free anywhere in Pune.
> document Wedding menu.pdf | Please have a look at page 2
< Total kitna hoga? ₹45,000 tak ho jaye to *final* kar dete hain`,
  },
  {
    who: 'Pooja K',
    on: 'website',
    ago: 1,
    unread: 1,
    isAi: true,
    lines: `
! log-in | Opened the website | normal
! search | Searched “sugar free” | normal
< Hi, do you have anything without sugar for my father?
* Yes! Our Anjeer Barfi is sweetened with figs only, [Anjeer Barfi]. Shall I show you the whole shelf? {👍}
! shopping-bag | Put Anjeer Barfi into the cart | good
< Can it reach Wakad today?`,
  },
  {
    who: 7,
    ago: 26,
    unread: 1,
    stage: 'new_lead',
    tags: 'ctwa',
    lines: `
< Hello, I saw your ad. Is the dry fruits box still at the offer price?
> Yes ma'am, until Sunday. Shall we keep one for you?
< voice`,
  },
  {
    who: 19,
    ago: 44,
    lines: `
< नमस्ते, क्या आज ताज़ा जलेबी मिलेगी?
> जी हाँ, शाम 4 बजे गरम जलेबी बनेगी। [Jalebi]
< बहुत बढ़िया, 1 किलो जलेबी रख दीजिए 🙏 {👍}
> रख देंगे, आपका नाम लिख लिया है।`,
  },
  {
    who: 'riya.bakes.pune',
    on: 'instagram',
    ago: 70,
    unread: 3,
    lines: `
< Heyy loved your reel 😍
< What's the price of the pista barfi?
< Do you ship to Mumbai?`,
  },
  {
    who: 1,
    ago: 95,
    account: 2,
    assigned: 2,
    stage: 'wholesale',
    lines: `
< Same as last week please: 5 kg Besan Ladoo, 3 kg Soan Papdi
> Noted. It leaves with the 2 pm van.
< 👍`,
  },
  {
    who: 4,
    ago: 180,
    isAi: true,
    lines: `
< Aap kitne baje tak khule ho?
* Hum roz subah 8 se raat 10 baje tak khule hain 😊
< Ok`,
  },
  {
    who: 8,
    ago: 320,
    assigned: 3,
    lines: `
< Maza order kuthe aahe?
> Rider nighala aahe, 15 minitat pohochel.
< Dhanyawad {🙏}`,
  },
  {
    who: 6,
    on: 'website',
    ago: 640,
    lines: `
! log-in | Opened the website | normal
! credit-card | Payment failed | warn
< My payment failed but the money is gone. Please check.
> Sorry for the trouble! It comes back to your account within 3 days. We can send the box already, you pay at the door.
< That is very kind, thank you`,
  },
  {
    who: 9,
    ago: 1600,
    lines: `
< Can I get the GST bill of last month?
> document Bills September.pdf
< Got it`,
  },
  {
    who: 10,
    ago: 2900,
    lines: `
< Sat Sri Akal! Gond Ladoo available?
> Haan ji, [Gond Ladoo]. Kitna rakhna hai?`,
  },
  {
    who: 'delhi_foodie',
    on: 'instagram',
    ago: 4400,
    lines: `
< Collab?
> Thank you for asking! Please write to our office, they plan these.`,
  },
  {
    who: 11,
    ago: 9000,
    lines: `
> Your order is on its way 🛵
< Received. Ladoos were a bit soft this time.
> Very sorry to hear that. The next half kilo is on us.`,
  },
  {
    who: 12,
    ago: 21_000,
    lines: `
< Rakhi ke liye combo hai kya?
> Ji, 3 combo hain. Photo bhej raha hoon.
> photo Kesar Peda | Rakhi combo`,
  },
];

/** Messages that customers send later, one after another. `who` is the index of a regular customer. */
export const NEXT_MESSAGES: [who: number, text: string][] = [
  [5, 'Aur 500g besan ladoo bhi daal dena please'],
  [13, 'Namaste, badam barfi aur gulab jamun ka rate kya hai?'],
  [8, 'Packing khup chhan hoti 👌'],
  [19, 'भैया, कल के लिए 2 किलो काजू कतली चाहिए'],
  [14, 'Is the shop open on Sunday?'],
];

/** What the website's demo visitor does later, one step after another. */
export const NEXT_WEB_STEPS = [
  { viewing: 'Anjeer Barfi', step: '', says: 'Looks at Anjeer Barfi', icon: 'eye', tone: 'normal' },
  { viewing: 'Cart', step: 'opened', says: 'Opened the checkout', icon: 'shopping-cart', tone: 'good' },
  { viewing: 'Checkout', step: 'address', says: 'Chose an address', icon: 'map-pin', tone: 'normal' },
  { viewing: 'Checkout', step: 'payment', says: 'Chooses how to pay', icon: 'credit-card', tone: 'normal' },
  { viewing: 'Thank you', step: 'placed', says: 'Placed an order', icon: 'check-circle', tone: 'good' },
];
