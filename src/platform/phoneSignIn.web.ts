import type { CodeConfirmation } from './phoneSignIn';

/** The service knows phones only, so a browser always takes the back office's own SMS. */
export const phoneSignIn = {
  sendCode: async (_internationalNumber: string): Promise<CodeConfirmation> => {
    throw new Error('SMS sign-in needs a phone');
  },
};
