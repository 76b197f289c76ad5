import type { CodeConfirmation } from './phoneSignIn';

/** The service works on phones only, so in a browser the back office sends the SMS. */
export const phoneSignIn = {
  sendCode: async (_internationalNumber: string): Promise<CodeConfirmation> => {
    throw new Error('SMS sign-in needs a phone');
  },
};
