import { Refusal } from '../refusal.ts';
import type { Fields } from '../server.ts';
import { DEMO_CODE, type Shop, type Staff } from '../shop.ts';
import { tokenFor } from '../tokens.ts';

const requireStaff = (shop: Shop, mobile: string | undefined): Staff => {
  const person = shop.staff.find((one) => one.mobile === (mobile ?? '').slice(-10));
  if (!person) throw new Refusal('This number is not registered with the shop.');
  return person;
};

const signInReply = (person: Staff): unknown => ({
  token: tokenFor(person.id),
  salesman_id: person.id,
  username: person.name,
  role: person.role,
  permissions: person.permissions,
});

function authenticate(shop: Shop, fields: Fields, signedIn: () => Staff): unknown {
  const person = requireStaff(shop, fields.mobile);
  switch (fields.action) {
    case 'kq_send_otp':
    case 'kq_send_sms_otp':
      shop.codes.set(person.mobile, DEMO_CODE);
      return null;
    case 'kq_verify_otp':
      if (!fields.otp || shop.codes.get(person.mobile) !== fields.otp)
        throw new Refusal('Invalid OTP code. Please try again.');
      shop.codes.delete(person.mobile);
      return signInReply(person);
    case 'kq_verify_firebase_login':
      // The real back office verifies the token with the sign-in service. The demo accepts any token.
      if (!fields.idToken) throw new Refusal('The phone sign-in could not be confirmed.');
      return signInReply(person);
    case 'kq_login_pin':
      if (person.pin !== fields.pin) throw new Refusal('Incorrect PIN. Sign in with an OTP to reset it.');
      return signInReply(person);
    case 'kq_set_staff_pin':
      if (signedIn().id !== person.id) throw new Refusal('You can only change your own PIN.', 403);
      if (!fields.pin || !/^\d{4}$/.test(fields.pin)) throw new Refusal('The PIN must be 4 digits.');
      person.pin = fields.pin;
      return null;
    default:
      throw new Refusal(`Unknown action ${fields.action}`, 404);
  }
}

function permissions(_shop: Shop, _fields: Fields, signedIn: () => Staff): unknown {
  const person = signedIn();
  return {
    permissions: person.permissions,
    role: person.role,
    nav_tabs: person.tabs,
    default_page: person.defaultPage,
  };
}

/** The two endpoints below the sales endpoint, which sign people in and return their permissions. */
export const signIn: Record<string, (shop: Shop, fields: Fields, signedIn: () => Staff) => unknown> = {
  '/modules/auth/api.php': authenticate,
  '/modules/dashboard/api.php': permissions,
};
