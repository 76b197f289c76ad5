import type * as Library from '@react-native-firebase/auth';
import { nativeLibrary, withNativeTimeout } from './nativeLibrary';

const Service = nativeLibrary<typeof Library>(['NativeRNFBTurboApp', 'NativeRNFBTurboAuth'], () =>
  require('@react-native-firebase/auth'),
);

/** The service may first open a browser to check that the user is no robot. */
const TIMEOUT_MS = 60_000;

/**
 * A method that the library does not declare. Without `sendsAgain`, Android neither sends a second SMS to the same number
 * within a minute, nor answers.
 */
type ResendingAuth = {
  signInWithPhoneNumber(number: string, sendsAgain: boolean): Promise<Library.ConfirmationResult>;
};

/** Checks the code of one SMS and returns the ID token of the user who is then signed in. */
export type CodeConfirmation = { confirm(code: string): Promise<string | undefined> };

async function sendCode(internationalNumber: string): Promise<CodeConfirmation> {
  const auth = Service.getAuth();
  // The service remembers the last user, who would otherwise count as the one who is signing in.
  if (auth.currentUser) await Service.signOut(auth);
  const handle = await (auth as unknown as ResendingAuth).signInWithPhoneNumber(internationalNumber, true);
  if (!handle.verificationId) throw new Error('The service has sent no SMS.');

  /** The user, if the phone has read the SMS by itself and signed them in. The code cannot be used again then. */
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
  return { confirm: (code) => withNativeTimeout(TIMEOUT_MS, confirm(code)) };
}

/** Signs in with a phone number: the service sends a code by SMS and checks it. */
export const phoneSignIn = {
  sendCode: (internationalNumber: string): Promise<CodeConfirmation> =>
    withNativeTimeout(TIMEOUT_MS, sendCode(internationalNumber)),
};
