import type { FeatherName } from '../foundation/kit/Icon';
import type { PermissionMap } from '../foundation/session/permissions';
import { canAccess } from '../pages/access';
import type { PageKey } from '../pages/pages';

export type AccountMenuItem = {
  section: string;
  title: string;
  subtitle: string;
  /** The page that the tile opens. The only tile without a page opens the PIN dialog. */
  targetPage?: PageKey;
  /** Set for a second tile of the same page. */
  isTwin?: boolean;
  /** Used instead of the page's own icon. */
  icon?: FeatherName;
  /** If set, only these roles see the tile. */
  roles?: readonly string[];
  /** More words that the search finds the tile by, separated by commas. */
  keywords: string;
};

/**
 * All pages except the fleet map and My Account itself, in the order in which the sections and their tiles are shown.
 */
const ACCOUNT_MENU: readonly AccountMenuItem[] = [
  {
    section: 'Sales & Billing',
    title: 'POS Billing Counter',
    subtitle: 'Main salesman point of sale & billing grid',
    targetPage: 'pos',
    keywords: 'pos, billing, counter, checkout, cart, sales',
  },
  {
    section: 'Sales & Billing',
    title: 'Bills & Invoices',
    subtitle: 'Recent counter bills, reprints & history',
    targetPage: 'bills',
    keywords: 'bills, invoices, receipts, counter, history, reprint',
  },
  {
    section: 'Sales & Billing',
    title: 'Online Orders',
    subtitle: 'Customer web orders, delivery & packing',
    targetPage: 'orders',
    keywords: 'orders, online, web, delivery, rider, packing',
  },
  {
    section: 'Sales & Billing',
    title: 'Subscriptions',
    subtitle: 'Repeat deliveries: today’s dispatch, tomorrow’s packing, plans',
    targetPage: 'subscriptions',
    keywords: 'subscription, repeat, plan, daily, weekly, monthly, dispatch, recurring',
  },
  {
    section: 'Sales & Billing',
    title: 'Online Payments',
    subtitle: 'Cashfree payments, refund requests, order edits',
    targetPage: 'online_payments',
    keywords: 'online, payment, refund, cashfree, upi, edit, out of stock, transactions',
  },
  {
    section: 'Sales & Billing',
    title: 'Order Alerts',
    subtitle: 'Kisko order ki ring, kisko notification',
    targetPage: 'order_alerts',
    keywords: 'notification, ring, alert, fcm, order, bell, awaaz, staff',
  },
  {
    section: 'Sales & Billing',
    title: 'Party & CRM Ledger',
    subtitle: 'Customer dues, supplier ledger & profiles',
    targetPage: 'party',
    keywords: 'party, crm, customer, supplier, ledger, dues, udhaar, khata',
  },
  {
    section: 'Sales & Billing',
    title: 'UPI Payment QR',
    subtitle: 'Dynamic scan-to-pay QR with custom amount for customer',
    targetPage: 'payment_qr',
    keywords: 'upi, qr, payment, scan, bank, gpay, phonepe, paytm, bhim, money',
  },
  {
    section: 'Money & Accounts',
    title: 'Home',
    subtitle: 'Sales, purchases, cash & bank, dues, ad spend — all in one',
    targetPage: 'dashboard',
    keywords: 'home, dashboard, owner, sales, report, kpi, graph, overview',
  },
  {
    section: 'Money & Accounts',
    title: 'Payment In',
    subtitle: 'Receive customer payments against bills',
    targetPage: 'payment_in',
    keywords: 'payment, receipt, receive, udhaar, collect, customer',
  },
  {
    section: 'Money & Accounts',
    title: 'Payment Out',
    subtitle: 'Pay suppliers against purchase bills',
    targetPage: 'payment_out',
    keywords: 'payment, supplier, pay, out, purchase',
  },
  {
    section: 'Money & Accounts',
    title: 'Cash & Bank',
    subtitle: 'Live balances, cashbook and transfers (Owner)',
    targetPage: 'cash_bank',
    keywords: 'cash, bank, balance, transfer, cashbook, ledger',
  },
  {
    section: 'Money & Accounts',
    title: 'Expenses',
    subtitle: 'Shop expenses, petty cash, bills — record & review',
    targetPage: 'expenses',
    keywords: 'expense, kharcha, petrol, petty, cash, bill',
  },
  {
    section: 'Stock & Production',
    title: 'Products Catalog',
    subtitle: 'Browse items, rates, pack sizes & grades',
    targetPage: 'products',
    keywords: 'product, products, item, catalog, stock, rate, price, grade',
  },
  {
    section: 'Sales & Billing',
    title: 'Scan & Find',
    subtitle: 'Scan a pack sticker to see the product, grade, rate and stock full screen',
    targetPage: 'scan',
    keywords: 'scan, find, barcode, qr, sticker, label, search, product, rate, grade',
  },
  {
    section: 'Stock & Production',
    title: 'Labels',
    subtitle: 'Print pack stickers & FSSAI labels on the label printer',
    targetPage: 'labels',
    keywords: 'label, sticker, barcode, qr, print, printer, pack',
  },
  {
    section: 'Stock & Production',
    title: 'Gift Wishes',
    subtitle: 'QR gift pages on hamper boxes — who sent it, who opened it',
    targetPage: 'gifts',
    keywords: 'gift, hamper, diwali, qr, wish, corporate, box, sticker',
  },
  {
    section: 'Stock & Production',
    title: 'Shipping Label',
    subtitle: 'Courier / address label: our shop → customer',
    targetPage: 'shipping',
    keywords: 'shipping, courier, address, parcel, label, dispatch, ship',
  },
  {
    section: 'Stock & Production',
    title: 'Purchases & Supplier Bills',
    subtitle: 'Supplier invoices, itemized bills & new entry',
    targetPage: 'purchases',
    keywords: 'purchase, purchases, supplier, invoice, bill, buy, vendor, payable',
  },
  {
    section: 'Stock & Production',
    title: 'Godowns & Warehouses',
    subtitle: 'Inter-warehouse stock levels & transfers',
    targetPage: 'godowns',
    keywords: 'godown, godowns, warehouse, stock transfer, location, storage, inventory',
  },
  {
    section: 'Stock & Production',
    title: 'Factory Queue',
    subtitle: 'Accept, start & complete production batches',
    targetPage: 'factory',
    keywords: 'factory, manufacturing, production, queue, batches, recipes',
  },
  {
    section: 'Marketing',
    title: 'WhatsApp Chats',
    subtitle: 'Live customer chats, catalogs & AI draft replies',
    targetPage: 'whatsapp',
    keywords: 'whatsapp, chat, crm, messages, customer',
  },
  {
    section: 'Marketing',
    title: 'Instagram Auto-Post',
    subtitle: '30-day automated posts, 1-tap publish & queue',
    targetPage: 'instagram',
    keywords: 'instagram, insta, post, autopost, schedule, social, meta, marketing',
  },
  {
    section: 'Marketing',
    title: 'AI Security',
    subtitle: 'AI kill switch, attacks, paused chats',
    targetPage: 'ai_security',
    keywords: 'ai, security, chat, kill, switch, attack, privacy, memory, bot',
  },
  {
    section: 'Marketing',
    title: 'Google Posts',
    subtitle: 'Google Maps listing posts, 30-day schedule',
    targetPage: 'google_posts',
    keywords: 'google, maps, business, profile, gbp, post, schedule, listing, marketing',
  },
  {
    section: 'Marketing',
    title: 'Ads & Campaign Manager',
    subtitle: 'Meta & Google ads reports, spend, ROI & live leads',
    targetPage: 'ads',
    keywords:
      'ads, campaigns, marketing, meta, google, facebook, instagram, spend, clicks, leads, roi, performance',
  },
  {
    section: 'Marketing',
    title: 'Website Ads & Product Boost',
    subtitle: 'Storefront boosts, custom badges, live views, clicks & category matrix',
    targetPage: 'website_ads',
    keywords:
      'website, ads, boost, recommended, storefront, products, category, badge, customisation, views, clicks',
  },
  {
    section: 'Marketing',
    title: 'Analytics & Tracking Hub',
    subtitle: 'Real-time sales, funnel conversion, POS vs Web & ROAS',
    targetPage: 'analytics',
    keywords:
      'analytics, tracking, funnel, conversion, pos, sales, roas, revenue, visitors, traffic, channels, reports',
  },
  {
    section: 'Marketing',
    title: 'Store Media Gallery',
    subtitle: 'Product photos, uploads & gallery viewer',
    targetPage: 'media',
    keywords: 'media, photo, image, gallery, upload, picture, product image',
  },
  {
    section: 'Marketing',
    title: 'Website',
    subtitle: 'Banners & banner videos, reels, homepage, products shown, coupons, festival theme',
    targetPage: 'website',
    keywords:
      'website, storefront, banner, video, reels, theme, festival, diwali, coupon, homepage, featured, customise',
  },
  {
    section: 'Marketing',
    title: 'Product Reviews & Ratings',
    subtitle: 'Approve or delete customer reviews before they go public',
    targetPage: 'reviews',
    keywords: 'review, reviews, rating, stars, feedback, testimonial, approve, moderate',
  },
  {
    section: 'Staff & HR',
    title: 'My Salary Account',
    subtitle: 'View days worked, advances and salary ledger',
    targetPage: 'salary',
    keywords: 'salary, staff, hr, advance, attendance, ledger, payment, money',
  },
  {
    section: 'Staff & HR',
    title: 'Team HRM',
    subtitle: 'Staff salaries, advances & approval (Owner/Manager)',
    targetPage: 'salary',
    isTwin: true,
    icon: 'user-check',
    roles: ['owner', 'manager', 'admin'],
    keywords: 'team, staff, hrm, salaries, approval, manager, owner',
  },
  {
    section: 'Staff & Security',
    title: '4-Digit Security MPIN',
    subtitle: 'Setup or update your instant login PIN',
    icon: 'lock',
    keywords: 'pin, mpin, security, password, login, lock, access',
  },
];

export type MenuSection = { title: string; items: AccountMenuItem[] };

function isFound({ section, title, subtitle, keywords }: AccountMenuItem, query: string): boolean {
  return [title, subtitle, section, ...keywords.split(',')].some((text) =>
    text.toLowerCase().includes(query),
  );
}

/** The tiles that the person may open and that match the search, by section. */
export function accountMenu(permissions: PermissionMap, role: string, search = ''): MenuSection[] {
  const query = search.trim().toLowerCase();
  const sections = new Map<string, MenuSection>();
  for (const item of ACCOUNT_MENU) {
    if (item.roles && !item.roles.includes(role.toLowerCase())) continue;
    if (item.targetPage && !canAccess(item.targetPage, { permissions, role })) continue;
    if (!isFound(item, query)) continue;
    const section = sections.get(item.section) ?? { title: item.section, items: [] };
    section.items.push(item);
    sections.set(item.section, section);
  }
  return [...sections.values()];
}
