import type * as Library from '@react-native-firebase/auth';
import { answerWithin, nativeLibrary } from './nativeLibrary';

const Service = nativeLibrary<typeof Library>(['NativeRNFBTurboApp', 'NativeRNFBTurboAuth'], () =>
  require('@react-native-firebase/auth'),
);

/** The service may first have the person prove in a browser that they are one. */
const PATIENCE_MS = 60_000;

/** Confirms the code of one SMS and answers the signed-in user's ID token, if there is one. */
export type CodeConfirmation = { confirm(code: string): Promise<string | undefined> };

async function sendCode(internationalNumber: string): Promise<CodeConfirmation> {
  const auth = Service.getAuth();
  // It remembers the last person, who would otherwise pass for the one that now awaits a code.
  if (auth.currentUser) await Service.signOut(auth);
  const handle = await Service.signInWithPhoneNumber(auth, internationalNumber);

  /** A phone that reads the SMS by itself signs the person in, and the code is used up. */
  const signedInAlready = () =>
    auth.currentUser?.phoneNumber === internationalNumber ? auth.currentUser : null;

  async function confirm(code: string): Promise<string | undefined> {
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
  }
  return { confirm: (code) => answerWithin(PATIENCE_MS, confirm(code)) };
}

/** The phone-number sign-in service: it sends an SMS with a code and vouches for who typed it. */
export const phoneSignIn = {
  sendCode: (internationalNumber: string): Promise<CodeConfirmation> =>
    answerWithin(PATIENCE_MS, sendCode(internationalNumber)),
};
