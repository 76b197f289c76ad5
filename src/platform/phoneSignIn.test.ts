import { phoneSignIn } from './phoneSignIn';

jest.mock('./nativeLibrary', () => ({
  ...jest.requireActual('./nativeLibrary'),
  nativeLibrary: (_modules: string[], load: () => object) => load(),
}));

const mockService = {
  currentUser: null as null | { phoneNumber: string; getIdToken: () => Promise<string> },
  /** Null once the code is used up. */
  code: null as string | null,
  signInWithPhoneNumber: async (number: string) => {
    mockService.code = '123456';
    return {
      verificationId: number,
      async confirm(code: string) {
        if (code !== mockService.code) throw new Error('The code is not valid');
        mockService.currentUser = mockUser(number);
        return { user: mockService.currentUser };
      },
    };
  },
};
const mockUser = (phoneNumber: string) => ({
  phoneNumber,
  getIdToken: async () => `token of ${phoneNumber}`,
});

jest.mock('@react-native-firebase/auth', () => ({
  getAuth: () => mockService,
  signOut: async () => {
    mockService.currentUser = null;
  },
}));

const RAVI = '+919876543210';
const ASHA = '+919123456780';

beforeEach(() => {
  mockService.currentUser = null;
});

test('a sign-in works when the phone reads the SMS itself, before or while the code is typed', async () => {
  const typed = await phoneSignIn.sendCode(RAVI);
  expect(await typed.confirm('123456')).toBe(`token of ${RAVI}`);

  const read = await phoneSignIn.sendCode(RAVI);
  mockService.currentUser = mockUser(RAVI);
  mockService.code = null;
  expect(await read.confirm('123456')).toBe(`token of ${RAVI}`);

  const meanwhile = await phoneSignIn.sendCode(RAVI);
  const answer = meanwhile.confirm('wrong');
  mockService.currentUser = mockUser(RAVI);
  expect(await answer).toBe(`token of ${RAVI}`);
});

test('a wrong code never signs in the person who used the phone before', async () => {
  mockService.currentUser = mockUser(RAVI);
  const again = await phoneSignIn.sendCode(RAVI);
  await expect(again.confirm('000000')).rejects.toThrow('not valid');

  const asha = await phoneSignIn.sendCode(ASHA);
  // The SMS for the earlier number arrives late.
  mockService.currentUser = mockUser(RAVI);
  await expect(asha.confirm('000000')).rejects.toThrow('not valid');
  expect(await asha.confirm('123456')).toBe(`token of ${ASHA}`);
});
