/** How a native library can fail: the package lacks it, it throws, or it never answers. */
export type Fault = 'missing' | 'throws' | 'silent';

/** How the modules of a library behave. */
export type LibraryBehaviour = {
  fault?: Fault;
  /** Throws an error as the library would. */
  fail: () => never;
  /** Called when the app relies on an answer from the library. */
  onAsked: () => void;
};

type Method = (...input: unknown[]) => unknown;
type Class = new (...input: unknown[]) => object;

const isClass = (name: string): boolean => /^[A-Z]/.test(name);
const isAsync = (member: unknown): boolean => (member as Method).constructor.name === 'AsyncFunction';

const GRANTED = { status: 'granted', granted: true, canAskAgain: true, expires: 'never' };

/** The answer of members that have no stand-in: nothing, or that a permission is granted. */
function quietMember(name: string, conduct: LibraryBehaviour): unknown {
  if (isClass(name)) {
    return function Quiet(this: object) {
      return library(this, conduct);
    };
  }
  if (name === 'getConstants') return () => ({});
  if (name === 'addListener') return () => ({ remove() {} });
  if (name.endsWith('PermissionsAsync')) return async () => GRANTED;
  return name.endsWith('Async') ? async () => null : () => undefined;
}

function brokenMember(name: string, member: unknown, conduct: LibraryBehaviour): unknown {
  const { fault, fail } = conduct;
  if (!isClass(name)) return fault === 'throws' ? async () => fail() : () => new Promise(() => {});
  return class extends (member as Class) {
    constructor(...input: unknown[]) {
      if (fault === 'throws') fail();
      super(...input);
      return library(this, conduct);
    }
  };
}

/**
 * Wraps the stand-in for a native module, or for one of its objects. Only classes and asynchronous calls can
 * fail. Members that the stand-in lacks accept every call.
 */
export function library<T extends object>(standIn: T, conduct: LibraryBehaviour): T {
  const made = new Map<string, unknown>();
  const once = (key: string, make: () => unknown): unknown => {
    if (!made.has(key)) made.set(key, make());
    return made.get(key);
  };
  return new Proxy(standIn, {
    get(_, name, self) {
      const own: unknown = Reflect.get(standIn, name, self);
      if (typeof name === 'symbol' || ['then', 'toJSON', 'constructor'].includes(name)) return own;
      const member = name in standIn ? own : once(name, () => quietMember(name, conduct));
      if (typeof member !== 'function' || !(isClass(name) || isAsync(member))) return member;
      conduct.onAsked();
      return conduct.fault ? once(`broken ${name}`, () => brokenMember(name, member, conduct)) : member;
    },
  });
}
