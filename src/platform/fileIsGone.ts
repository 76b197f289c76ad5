/** Every system has words of its own for it, and none of them are for people. */
export const fileIsGone = (): never => {
  throw new Error('This file is not on the phone any more.');
};
