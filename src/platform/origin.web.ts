export const pageOrigin: string = globalThis.location?.origin ?? '';

const settings = globalThis.document?.querySelector<HTMLMetaElement>('meta[name="settings"]')?.content;
export const pageSettings = JSON.parse(settings ?? '{}') as Record<string, string | undefined>;
