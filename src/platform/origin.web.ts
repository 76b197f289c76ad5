export const pageOrigin: string = globalThis.location?.origin ?? '';

const told = globalThis.document?.querySelector<HTMLMetaElement>('meta[name="settings"]')?.content;
export const pageSettings = JSON.parse(told ?? '{}') as Record<string, string | undefined>;
