import { Phone } from './phone.ts';

/**
 * Starts a phone that was used before, and returns how many of the script's modules had run
 * when a text was first drawn.
 */
async function modulesUntil(text: string, staffId?: number): Promise<number> {
  const phone = new Phone({ staffId });
  await phone.open();
  await phone.restart();
  await phone.close();
  const modules = phone.app.screen.drawn.get(text);
  if (!modules) throw new Error(`"${text}" is not on the first screen.`);
  return modules;
}

/** How many modules run until a phone can be used. */
export const startUp = {
  signIn: () => modulesUntil('Staff sign in to continue sales'),
  counter: () => modulesUntil('Kaju Katli', 3),
};
