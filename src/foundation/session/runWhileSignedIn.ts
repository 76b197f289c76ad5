/** Starts something and returns the function that stops it. */
type Service = () => () => void;

/** All services, each with its stop function while it is running. */
const services = new Map<Service, (() => void) | undefined>();
let isSignedIn = false;

function start(service: Service): void {
  try {
    services.set(service, service());
  } catch (error) {
    // The other services must start all the same.
    console.warn('[services] a service cannot start', error);
  }
}

/**
 * Registers a service that runs while a user is signed in. Call it once, at the top level of the service's module. If a
 * user is already signed in, the service starts at once.
 */
export function runWhileSignedIn(service: Service): void {
  services.set(service, undefined);
  if (isSignedIn) start(service);
}

/** Starts all services. The app's root calls this after a sign-in, and the returned function when the user has left. */
export function startSignedInServices(): () => void {
  isSignedIn = true;
  for (const service of services.keys()) start(service);
  return () => {
    isSignedIn = false;
    for (const [service, stop] of services) {
      services.set(service, undefined);
      stop?.();
    }
  };
}
