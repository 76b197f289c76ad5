import { getAuth, signInWithPhoneNumber, signOut } from '@react-native-firebase/auth';

/** Confirms the code of one SMS and answers the signed-in user's ID token, if there is one. */
export type CodeConfirmation = { confirm(code: string): Promise<string | undefined> };

/** The phone-number sign-in service: it sends an SMS with a code and vouches for who typed it. */
export const phoneSignIn = {
  async sendCode(internationalNumber: string): Promise<CodeConfirmation> {
    const auth = getAuth();
    // It remembers the last person, who would otherwise pass for the one that now awaits a code.
    if (auth.currentUser) await signOut(auth);
    const handle = await signInWithPhoneNumber(auth, internationalNumber);

    /** A phone that reads the SMS by itself signs the person in, and the code is used up. */
    const signedInAlready = () =>
      auth.currentUser?.phoneNumber === internationalNumber ? auth.currentUser : null;
    return {
      async confirm(code) {
        const user =
          signedInAlready() ??
          (await handle.confirm(code).then(
            (credential) => credential?.user,
            (refusal: unknown) => {
              const meanwhile = signedInAlready();
              if (meanwhile) return meanwhile;
              throw refusal;
            },
          ));
        return user?.getIdToken();
      },
    };
  },
};
