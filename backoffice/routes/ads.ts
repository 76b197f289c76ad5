import { Flat } from '../flat.ts';
import type { Paths } from '../server.ts';

/** What Meta and Google report for the running month; Meta words its spend as a text. */
export const ads: Paths = {
  'GET /whatsapp-engine/ads/stats': () =>
    new Flat({
      stats: {
        spent_this_month: '₹8,450.50',
        total_clicks: 2864,
        total_impressions: 148200,
        total_leads: 73,
        active_campaigns: 2,
        total_campaigns: 5,
      },
    }),
  'GET /whatsapp-engine/ads/google/stats': () =>
    new Flat({ stats: { spend: 5120, clicks: 941, impressions: 38400, conversions: 22 } }),
};
