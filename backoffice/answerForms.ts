/** Called for every field of an answer, like the second argument of `JSON.stringify`. */
type Form = (field: string, value: unknown) => unknown;

/** Not for `success`: the text "0" would count as a success. */
const isBoolean = (field: string, value: unknown): boolean =>
  typeof value === 'boolean' && field !== 'success';

/** Flags that the demo shop keeps as 0 and 1. Other fields may contain these as numbers. */
const FLAG = /^(is|has|can|show|needs|notify)_|_enabled$|_visible$/;

const WITHOUT_DETAILS = 'without details of changes';

/**
 * Back offices differ in how they send the same answer: numbers as text, flags as true, 1 or "1", without fields that
 * are null or lists that are empty, and without details of what was changed. The app understands all of it, so each
 * run of the tests uses one of these forms.
 */
const FORMS: Record<string, Form> = {
  'as the demo shop keeps them': (_, value) => value,
  'with numbers as text': (_, value) => (typeof value === 'number' ? String(value) : value),
  'with 1 for true': (field, value) => (isBoolean(field, value) ? Number(value) : value),
  'with "1" for true': (field, value) => (isBoolean(field, value) ? String(Number(value)) : value),
  'with true for 1': (field, value) =>
    FLAG.test(field) && (value === 0 || value === 1) ? value === 1 : value,
  'without fields that are null': (_, value) => value ?? undefined,
  'without empty lists': (_, value) => (Array.isArray(value) && !value.length ? undefined : value),
  [WITHOUT_DETAILS]: (_, value) => value,
};

/** The tests in a browser and on the test phone always get the details: only jest's tests use all forms. */
const forms = Object.entries(FORMS).filter(
  ([name]) => name !== WITHOUT_DETAILS || process.env.JEST_WORKER_ID,
);

/** Only tests have a seed. */
const seed = Number(process.env.SEED ?? 0);

const [name, form] = forms[seed % forms.length]!;

/** The form of this run. */
export const answerForm = form;

/** Requests that change nothing. */
const READ = /^(GET |kq_(check|get|label|list|lookup|quality|render|scan|search)_)/;

/** Other requests whose answers have details that the app cannot do without, such as the id of a new bill. */
const NEEDS_DETAILS = [
  '/modules/auth/api.php',
  '/modules/dashboard/api.php',
  'kq_bookings_to_factory',
  'kq_create_delivery_run',
  'kq_log_label_print',
  'kq_log_order_sticker',
  'kq_request_customer_location',
  'kq_save_bill',
  'kq_save_customer_address',
  'kq_save_order',
  'kq_save_payment_in',
  'kq_set_grade_rate',
  'kq_ship_locate',
  'kq_toggle_product_boost',
  'kq_wa_ai_assist',
  'kq_wa_contact_details',
  'kq_wa_extract_order',
  'POST /gbp/scheduled/generate-30-day',
  'POST /gifts/media',
  'POST /instagram/scheduled/:id/regenerate',
  'POST /instagram/scheduled/generate',
  'POST /manufacturing/factory/count',
  'POST /manufacturing/factory/plans',
  'POST /manufacturing/factory/receive/:id',
  'POST /manufacturing/factory/send',
  'POST /media/upload',
  'POST /online-payments/refunds/:id/cashfree',
  'POST /orders/:id/assign',
  'POST /orders/:id/packing-photo',
  'POST /orders/:id/unavailable',
  'POST /orders/support-requests/:id/decide',
  'POST /payments-in/save',
  'POST /products/:id/barcode',
  'POST /products/save',
  'POST /products/verify',
  'POST /purchases/expense-categories/save',
  'POST /purchases/payments/save',
  'POST /purchases/save',
  'POST /purchases/scan-bill',
  'POST /purchases/scan-job',
  'POST /sale-return/from-bill',
  'POST /seo/describe',
  'POST /whatsapp-engine/ads/autopilot/approvals/:id/approve',
  'POST /whatsapp-engine/ads/pilot/chat/new',
  'POST /whatsapp-engine/ads/pilot/drafts/:id',
  'POST /whatsapp-engine/ads/pilot/drafts/:id/publish',
  'POST /whatsapp-engine/ads/pilot/plan',
];

/** Whether the answer to a request only says that it was carried out. */
export const isBare = (request: string): boolean =>
  name === WITHOUT_DETAILS && !READ.test(request) && !NEEDS_DETAILS.includes(request);

/** Shown when a test fails. */
export const howToRepeat = `SEED=${seed} repeats this run. The back office sent its answers ${name}.`;
