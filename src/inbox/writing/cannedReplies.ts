import { SITE_HOST } from '../../foundation/config';
import { createListStore } from '../../foundation/storage/createListStore';

export const DEFAULT_CANNED_REPLIES = [
  'Namaste 🙏 How can I help you today?',
  'Ji, aapka order ready hai.',
  'Thoda time lagega, main check karke batata hoon.',
  'Dhanyavaad! 🙏 Aapke order ke liye shukriya.',
  `Aap order online bhi kar sakte hain: ${SITE_HOST}`,
];

/** Texts that staff often send, stored on this phone. */
export const cannedReplies = createListStore<string>(
  'kvr_canned_replies_v1',
  (text) => typeof text === 'string',
  { initial: DEFAULT_CANNED_REPLIES },
);
