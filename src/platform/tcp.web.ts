import { pageOrigin } from './origin.web';

const OFFICE = process.env.EXPO_PUBLIC_BACK_OFFICE_URL || pageOrigin;

export const tcp = {
  /** Browsers open no such connections; the demo shop's printer takes requests as well. */
  async send(host: string, port: number, bytes: Uint8Array, limitMs: number): Promise<boolean> {
    const answer = await fetch(`${OFFICE}/demo/printers/${host}/${port}`, {
      method: 'POST',
      body: Uint8Array.from(bytes),
      signal: AbortSignal.timeout(limitMs),
    });
    return answer.ok;
  },
};
