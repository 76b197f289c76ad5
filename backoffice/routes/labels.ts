import type { Actions } from '../server.ts';

export const labels: Actions = {
  kq_log_label_print: ({ shop, staff, fields }) => ({
    log_id: shop.labelPrints.push({ staffId: staff.id, fields }),
  }),
};
