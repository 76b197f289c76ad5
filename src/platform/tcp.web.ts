import { pageOrigin } from './origin.web';

const OFFICE = process.env.EXPO_PUBLIC_BACK_OFFICE_URL || pageOrigin;

export const tcp = {
  /** Browsers cannot open such connections, so the demo shop's printer accepts HTTP requests. */
  async send(host: string, port: number, bytes: Uint8Array, limitMs: number): Promise<boolean> {
    const answer = await fetch(`${OFFICE}/demo/printers/${host}/${port}`, {
      method: 'POST',
      body: Uint8Array.from(bytes),
      signal: AbortSignal.timeout(limitMs),
    });
    return answer.ok;
  },
};
