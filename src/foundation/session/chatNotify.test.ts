import { nativeModules } from '../../platform/nativeModules.web';
import { API_BASE_URL } from '../config';
import { chatNotify } from './chatNotify';
import { loginWithPin, logout } from './session';

test('the native layer learns who is signed in, and never of an address without a person', async () => {
  const heard: unknown[][] = [];
  const hear =
    (name: string) =>
    (...given: unknown[]): void => {
      heard.push([name, ...given]);
    };
  nativeModules.chatNotify = {
    setAuth: hear('setAuth'),
    setActiveChat: hear('setActiveChat'),
    clearChat: hear('clearChat'),
    clearAll: hear('clearAll'),
  };
  const reply = await loginWithPin('9820010003', '2468');
  await logout();
  chatNotify.setActiveChat(null);
  chatNotify.clearChat('');
  expect(heard).toEqual([
    ['setAuth', reply.data?.token, API_BASE_URL],
    ['setAuth', '', ''],
    ['clearAll'],
    ['setAuth', '', ''],
    ['setActiveChat', ''],
  ]);
  nativeModules.chatNotify.clearAll = () => {
    throw new Error('no notification service');
  };
  chatNotify.clearAll();
});
