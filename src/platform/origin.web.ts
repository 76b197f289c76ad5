export const pageOrigin: string = globalThis.location?.origin ?? '';
