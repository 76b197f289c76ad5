import { getAuth, signInWithPhoneNumber } from '@react-native-firebase/auth';

/** Confirms the code of one SMS and answers the signed-in user's ID token, if there is one. */
export type CodeConfirmation = { confirm(code: string): Promise<string | undefined> };

/** The phone-number sign-in service: it sends an SMS with a code and vouches for who typed it. */
export const phoneSignIn = {
  async sendCode(internationalNumber: string): Promise<CodeConfirmation> {
    const handle = await signInWithPhoneNumber(getAuth(), internationalNumber);
    return {
      async confirm(code) {
        const credential = await handle.confirm(code);
        return credential?.user.getIdToken();
      },
    };
  },
};
