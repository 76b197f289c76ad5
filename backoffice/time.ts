/** A moment as the back office writes it: "YYYY-MM-DD HH:MM:SS" in India. */
export const serverTime = (moment: number): string =>
  new Date(moment + 5.5 * 3_600_000).toISOString().slice(0, 19).replace('T', ' ');
