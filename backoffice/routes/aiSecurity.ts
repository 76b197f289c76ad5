import { allBills, isBillOf, requireCustomer } from '../accounts.ts';
import { Refusal } from '../refusal.ts';
import type { Call, Paths } from '../server.ts';
import { serverTime } from '../time.ts';

function ownerOnly({ staff }: Call): void {
  if (staff.role !== 'owner') throw new Refusal('Only the owner may do this.', 403);
}

export const aiSecurityPaths: Paths = {
  'GET /ai-security': (call) => {
    ownerOnly(call);
    return call.shop.aiSecurity;
  },
  'POST /ai-security/mode': (call) => {
    ownerOnly(call);
    call.shop.aiSecurity.modes[String(call.body.channel)] = String(call.body.mode);
  },
  'POST /ai-security/unblock': (call) => {
    ownerOnly(call);
    const { aiSecurity } = call.shop;
    aiSecurity.blocked = aiSecurity.blocked.filter(({ session_id }) => session_id !== call.body.session_id);
  },
  'GET /ai-security/memory/:id': (call) => {
    ownerOnly(call);
    const { shop, staff, fields } = call;
    const customer = requireCustomer(shop, fields.id);
    const bought = allBills(shop).filter(isBillOf(customer));
    shop.aiSecurity.events.unshift({
      id: shop.aiSecurity.events[0]!.id + 1,
      kind: 'memory_view',
      at: serverTime(Date.now()),
      channel: 'app',
      customer_name: customer.name,
      customer_id: customer.id,
      detail: staff.name,
    });
    return {
      opt_out: false,
      channels: 'WhatsApp, website',
      facts: [`Lives near ${customer.address}`, 'Likes sweets with little sugar', 'Writes in Hinglish'],
      summary: `Has bought ${bought.length} times in the last three months.`,
    };
  },
};
