/** Replaces the technical errors of the different systems by one that people understand. */
export const throwFileMissing = (): never => {
  throw new Error('This file is not on the phone any more.');
};
