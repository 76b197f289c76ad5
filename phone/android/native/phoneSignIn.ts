import type { App } from '../app.ts';

const APP = '[DEFAULT]';
/** The code in the service's SMS. */
export const SMS_CODE = '654321';

/** The phone-number sign-in service. Its SMS arrives at once, and some phones read the code automatically. */
export type SignInService = {
  /** False if the package was built without the service's configuration. */
  isSetUp: boolean;
  readsSms: boolean;
};

/** The service sends no second SMS to the same number within this time, unless it is told to. */
const SENDS_AGAIN_AFTER_MS = 60_000;

export function phoneSignInModules({ device: { signInService }, soon, tell, error, clock }: App) {
  let sentTo: string | undefined;
  let lastSms: { to: string; at: number } | undefined;
  let user: object | null = null;

  const signIn = (): object => {
    user = { uid: sentTo, phoneNumber: sentTo, providerData: [], metadata: {} };
    sentTo = undefined;
    soon(() => tell('rnfb_auth_state_changed', { appName: APP, user }));
    return user;
  };
  return {
    NativeRNFBTurboApp: {
      getConstants: () => ({
        NATIVE_FIREBASE_APPS: signInService.isSetUp ? [{ appConfig: { name: APP }, options: {} }] : [],
      }),
      eventsNotifyReady() {},
      eventsAddListener() {},
      eventsRemoveListener() {},
    },
    NativeRNFBTurboAuth: {
      getConstants: () => ({ APP_LANGUAGE: {}, APP_USER: {} }),
      addAuthStateListener() {},
      addIdTokenListener() {},
      configureAuthDomain() {},
      async signInWithPhoneNumber(_app: string, number: string, sendsAgain: boolean) {
        const isSecond = lastSms?.to === number && clock.now < lastSms.at + SENDS_AGAIN_AFTER_MS;
        if (isSecond && !sendsAgain) return new Promise(() => {});
        lastSms = { to: number, at: clock.now };
        sentTo = number;
        if (signInService.readsSms) soon(signIn);
        return { verificationId: number };
      },
      async confirmationResultConfirm(_app: string, code: string) {
        // A code is valid only once, and the phone may have used it already.
        if (!sentTo || code !== SMS_CODE) throw error('The sms verification code is invalid or has expired.');
        return { user: signIn() };
      },
      async getIdToken() {
        if (!user) throw error('No user currently signed in.');
        return 'ID_TOKEN';
      },
      async signOut() {
        if (!user) throw error('No user currently signed in.');
        user = null;
        soon(() => tell('rnfb_auth_state_changed', { appName: APP }));
      },
    },
  };
}
