/** Begins something and answers how to end it. */
type Service = () => () => void;

/** Every service, with its end while it runs. */
const services = new Map<Service, (() => void) | undefined>();
let somebodyIsHere = false;

function start(service: Service): void {
  try {
    services.set(service, service());
  } catch (error) {
    // The others are not to suffer for it.
    console.warn('[services] a service cannot start', error);
  }
}

/**
 * Runs a service as long as somebody is signed in, whatever the app shows meanwhile. It is said once,
 * beside the service: one that is loaded later starts then.
 */
export function whileSignedIn(service: Service): void {
  services.set(service, undefined);
  if (somebodyIsHere) start(service);
}

/** For the app's root: somebody is signed in from now on. Answers how to say that they are gone. */
export function startServices(): () => void {
  somebodyIsHere = true;
  for (const service of services.keys()) start(service);
  return () => {
    somebodyIsHere = false;
    for (const [service, end] of services) {
      services.set(service, undefined);
      end?.();
    }
  };
}
