import { Phone } from './phone.ts';

/** How many of the script's modules have run when a text is first drawn, on a phone that was in use before. */
async function modulesUntil(text: string, staffId?: number): Promise<number> {
  const phone = new Phone({ staffId });
  await phone.open();
  await phone.restart();
  await phone.close();
  const modules = phone.app.screen.drawn.get(text);
  if (!modules) throw new Error(`"${text}" is not on the first screen.`);
  return modules;
}

/** What a phone has to run before anybody can start. */
export const startUp = {
  signIn: () => modulesUntil('Staff sign in to continue sales'),
  counter: () => modulesUntil('Kaju Katli', 3),
};
