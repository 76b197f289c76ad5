import { type AdDraft, catchUp, plan } from './adsStudio.ts';
import { openShop } from './shop.ts';

test('what is said about money, places and Google changes the plan that is on the table', () => {
  const shop = openShop();
  const [thread] = shop.adsStudio.threads;
  shop.adsStudio.stepMs = 0;
  const told = (text: string): AdDraft['spec'] => {
    plan(shop, thread!, { text, threadId: thread!.id, mediaIds: [], productIds: [] });
    catchUp(shop.adsStudio);
    const card = thread!.messages.at(-1)!.cards.find(({ type }) => type === 'draft');
    return shop.adsStudio.drafts.find(({ id }) => id === card?.draftId)!.spec;
  };
  const spec = told('Budget thoda kam karo');
  expect(spec).toMatchObject({ name: 'Kaju Katli + Motichoor Ladoo', dailyBudget: 210 });
  expect(told('Google pe bhi chalao').google?.enabled).toBe(true);
  expect(told('1,000 rupaye roz, sirf Pune')).toMatchObject({
    dailyBudget: 1000,
    places: [{ name: 'Pune' }],
  });
  expect(shop.adsStudio.drafts).toHaveLength(1);

  expect(told('Besan ladoo ke liye 500 rupaye roz')).toMatchObject({ dailyBudget: 500 });
  expect(shop.adsStudio.drafts).toHaveLength(2);
});
