/** How a pin belongs to the address that stands beside it. */
export type BesidePin = {
  /** It is the place of the address as it stands, and goes with the next letter that is changed there. */
  ofAddress?: boolean;
  /** The longest address that somebody wrote beside it; none yet where the pin brought its own along. */
  beside?: string;
};

/** How many letters two texts share at their beginning and end. */
function sharedLetters(one: string, other: string): number {
  const most = Math.min(one.length, other.length);
  let [first, last] = [0, 0];
  while (first < most && one[first] === other[first]) first++;
  while (last < most - first && one.at(-1 - last) === other.at(-1 - last)) last++;
  return first + last;
}

/**
 * A pin stays while its address is completed or corrected. Once another one is typed over it, it is null: whoever brings
 * the goods would go to the old door.
 */
export function pinBeside<Pin extends BesidePin>(pin: Pin, before: string, address: string): Pin | null {
  const beside = pin.beside ?? before;
  if (pin.ofAddress || sharedLetters(beside, address) * 3 < beside.length) return null;
  return { ...pin, beside: address.length > beside.length ? address : beside };
}
