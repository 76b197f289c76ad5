import { createHmac, timingSafeEqual } from 'node:crypto';
import { demoKey } from './demoKey.ts';
import type { Shop, Staff } from './shop.ts';

const MONTH_S = 30 * 24 * 3600;

const encode = (value: unknown): string => Buffer.from(JSON.stringify(value)).toString('base64url');
const sign = (text: string): string => createHmac('sha256', demoKey).update(text).digest('base64url');

export function tokenFor(staffId: number, lifetimeSeconds = MONTH_S): string {
  const exp = Math.floor(Date.now() / 1000) + lifetimeSeconds;
  const content = `${encode({ alg: 'HS256', typ: 'JWT' })}.${encode({ sub: staffId, exp })}`;
  return `${content}.${sign(content)}`;
}

/** The person whom a bearer token belongs to; undefined if it is missing, forged or expired. */
export function staffFromToken(shop: Shop, header: string | undefined): Staff | undefined {
  const [head, payload, signature] = (header ?? '').replace(/^Bearer /, '').split('.');
  if (!head || !payload || !signature) return undefined;
  const expected = Buffer.from(sign(`${head}.${payload}`));
  const given = Buffer.from(signature);
  if (given.length !== expected.length || !timingSafeEqual(given, expected)) return undefined;
  const { sub, exp } = JSON.parse(Buffer.from(payload, 'base64url').toString()) as {
    sub: number;
    exp: number;
  };
  return exp * 1000 > Date.now() ? shop.staff.find(({ id }) => id === sub) : undefined;
}
