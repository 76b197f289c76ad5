import { lastTenDigits } from '../accounts.ts';
import type { MixRow } from '../mixes.ts';
import { Refusal } from '../refusal.ts';
import type { Actions } from '../server.ts';
import { serverTime } from '../time.ts';

export const mixes: Actions = {
  kq_list_mixes: ({ shop, fields }) => {
    const mobile = lastTenDigits(fields.cust_mobile);
    return {
      shop: shop.mixes.filter(({ scope }) => scope === 'shop'),
      customer: mobile ? shop.mixes.filter((mix) => mix.mobile === mobile) : [],
    };
  },
  kq_save_mix: ({ shop, fields }) => {
    const { name = '', scope = 'shop' } = fields;
    const items = JSON.parse(fields.items || '[]') as MixRow['items'];
    const mobile = scope === 'customer' ? lastTenDigits(fields.cust_mobile) : '';
    if (!name || !items.length) throw new Refusal('A mix needs a name and sweets.');
    const last_used_at = serverTime(Date.now());
    // If a customer buys the same mix again, the existing entry is counted up.
    const usual = shop.mixes.find(
      (mix) => mobile && mix.mobile === mobile && JSON.stringify(mix.items) === JSON.stringify(items),
    );
    if (usual) {
      Object.assign(usual, { name, last_used_at, use_count: usual.use_count + 1 });
      return { id: usual.id };
    }
    const id = Math.max(30, ...shop.mixes.map((mix) => mix.id)) + 1;
    shop.mixes.unshift({ id, name, scope, mobile, items, use_count: mobile ? 1 : 0, last_used_at });
    return { id };
  },
  kq_delete_mix: ({ shop, fields }) => {
    const left = shop.mixes.filter(({ id }) => id !== Number(fields.id));
    if (left.length === shop.mixes.length) throw new Refusal('This mix was deleted already.');
    shop.mixes = left;
  },
};
