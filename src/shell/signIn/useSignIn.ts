import { useEffect, useRef, useState } from 'react';
import type { TextInputInstance } from 'react-native';
import { isIndianMobile } from '../../foundation/texts/mobile';
import { useReloadGuard } from '../../foundation/turns/reloadGuard';
import type { ApiEnvelope } from '../../foundation/requests/transport';
import { lastMobile, rememberMobile } from '../../foundation/session/lastMobile';
import {
  confirmNativeFirebaseOtp,
  loginWithPin,
  sendSmsOtp,
  sendWhatsAppOtp,
  type SignInReply,
  verifyOtp,
} from '../../foundation/session/session';
import { textOf } from '../../foundation/texts/text';
import { pinDigits, readIndianMobile, valueOr } from '../../foundation/texts/typedInput';
import { haptics } from '../../platform/haptics';
import type { CodeConfirmation } from '../../platform/phoneSignIn';

export type SignInMode = 'otp' | 'pin';
export type CodeChannel = 'whatsapp' | 'sms';

export const PIN_DIGITS = 4;
export const CODE_DIGITS = 6;
const RESEND_AFTER_S = 30;
/** A field can only be focused once it is on screen. */
const FOCUS_DELAY_MS = 120;

const focusSoon = (field: { current: TextInputInstance | null }): void => {
  setTimeout(() => field.current?.focus(), FOCUS_DELAY_MS);
};

/** Turns a successful response without a token into a failure. */
const withToken = (reply: SignInReply): SignInReply =>
  reply.success && !textOf(reply.data?.token)
    ? { success: false, error: reply.error || 'Sign-in failed. Please try again.' }
    : reply;

type Entries = {
  mode: SignInMode;
  /** Whether a code has been sent and the screen asks for it. */
  awaitsCode: boolean;
  /** As typed, unlike the checked number that `useSignIn` returns. */
  mobile: string;
  pin: string;
  code: string;
  /** How codes are sent. While the screen asks for a code, this is how that code was sent. */
  channel: CodeChannel;
  busy: boolean;
  error: string;
  notice: string;
  /** The sign-in service's handle for an SMS code that it has sent; null if the back office checks the code. */
  confirmation: CodeConfirmation | null;
};

const START: Entries = {
  mode: 'otp',
  awaitsCode: false,
  mobile: '',
  pin: '',
  code: '',
  channel: 'whatsapp',
  busy: false,
  error: '',
  notice: '',
  confirmation: null,
};

export function useSignIn(onSuccess: () => void) {
  const [entries, setEntries] = useState(START);
  const [countdown, setCountdown] = useState(0);
  const pinField = useRef<TextInputInstance>(null);
  const codeField = useRef<TextInputInstance>(null);
  /** A ref, because a second tap can come before the screen has rendered as busy. */
  const running = useRef(false);

  const { mode, pin, code, confirmation } = entries;
  const mobile = valueOr(readIndianMobile(entries.mobile), '');
  const mobileIsValid = isIndianMobile(mobile);
  const change = (changes: Partial<Entries>): void => setEntries((now) => ({ ...now, ...changes }));

  // The person may switch to WhatsApp to read the code. The app must not restart for an update meanwhile.
  useReloadGuard(entries.awaitsCode || entries.busy);

  useEffect(() => {
    void lastMobile().then((stored) =>
      setEntries((now) => (now.mobile === '' ? { ...now, mobile: stored } : now)),
    );
  }, []);

  useEffect(() => {
    if (countdown === 0) return undefined;
    const timer = setTimeout(() => setCountdown(countdown - 1), 1000);
    return () => clearTimeout(timer);
  }, [countdown]);

  /**
   * Sends a request and shows its error. Returns null if there was no response. The caller then leaves the typed code
   * or PIN in its field, because it may be right.
   */
  async function attempt<Reply extends ApiEnvelope>(
    ask: () => Promise<Reply>,
    words: { refused: string; thrown: string },
  ): Promise<Reply | null> {
    running.current = true;
    haptics.light();
    change({ busy: true, error: '', notice: '' });
    const reply = await ask().catch(() => null);
    running.current = false;
    if (reply?.success) {
      haptics.success();
      change({ busy: false });
    } else {
      haptics.error();
      change({ busy: false, error: reply ? reply.error || words.refused : words.thrown });
    }
    return reply;
  }

  async function handleSendOtp(wanted?: CodeChannel): Promise<void> {
    if (!mobileIsValid || running.current) return;
    const channel = wanted ?? entries.channel;
    const bySms = channel === 'sms';
    change({ channel, confirmation: null });
    rememberMobile(mobile);
    const reply = await attempt(() => (bySms ? sendSmsOtp(mobile) : sendWhatsAppOtp(mobile)), {
      refused: bySms ? 'Could not send SMS OTP.' : 'Could not send WhatsApp OTP. Please try SMS.',
      thrown: 'Network connection failed. Please retry.',
    });
    if (!reply?.success) return;
    setCountdown(RESEND_AFTER_S);
    change({
      awaitsCode: true,
      code: '',
      // The code belongs to the number and channel of the request. The entered ones may have changed meanwhile.
      mobile,
      channel,
      confirmation: reply.data?.confirmation ?? null,
      notice: `${bySms ? 'SMS OTP sent to' : 'OTP sent to WhatsApp'} +91 ${mobile}`,
    });
    focusSoon(codeField);
  }

  async function handleVerifyOtp(typed = code): Promise<void> {
    if (typed.length !== CODE_DIGITS || running.current) return;
    const reply = await attempt(
      async () =>
        withToken(
          await (entries.channel === 'sms' && confirmation
            ? confirmNativeFirebaseOtp(confirmation, typed, mobile)
            : verifyOtp(mobile, typed)),
        ),
      { refused: 'Invalid OTP code. Please try again.', thrown: 'Verification failed. Please retry.' },
    );
    if (!reply) return;
    if (reply.success) return onSuccess();
    change({ code: '' });
    codeField.current?.focus();
  }

  async function handlePinLogin(typed = pin): Promise<void> {
    if (!mobileIsValid || typed.length !== PIN_DIGITS || running.current) return;
    rememberMobile(mobile);
    const reply = await attempt(async () => withToken(await loginWithPin(mobile, typed)), {
      refused: 'This PIN is incorrect. Sign in with an OTP to set a new one.',
      thrown: 'Login failed. Please check network.',
    });
    if (!reply) return;
    if (reply.success) return onSuccess();
    change({ pin: '' });
    pinField.current?.focus();
  }

  return {
    ...entries,
    mobile,
    typedMobile: entries.mobile,
    mobileIsValid,
    countdown,
    /** Whether to ask for the code. Not if the person has switched to the PIN meanwhile. */
    asksForCode: mode === 'otp' && entries.awaitsCode,
    pinField,
    codeField,
    handleSendOtp,
    handleVerifyOtp,
    handlePinLogin,
    chooseMode(next: SignInMode): void {
      haptics.light();
      change({ mode: next, error: '', notice: '' });
      if (next === 'pin') focusSoon(pinField);
    },
    chooseChannel(channel: CodeChannel): void {
      haptics.light();
      change({ channel });
    },
    typeMobile: (text: string): void => change({ mobile: text }),
    typePin(text: string): void {
      const typed = pinDigits(text, PIN_DIGITS);
      change({ pin: typed });
      if (typed.length === PIN_DIGITS && typed !== pin) void handlePinLogin(typed);
    },
    typeCode(text: string): void {
      const typed = pinDigits(text, CODE_DIGITS);
      change({ code: typed });
      if (typed.length === CODE_DIGITS && typed !== code) void handleVerifyOtp(typed);
    },
    editNumber(): void {
      haptics.light();
      change({ awaitsCode: false, code: '', error: '', notice: '', confirmation: null });
    },
  };
}

export type SignIn = ReturnType<typeof useSignIn>;
