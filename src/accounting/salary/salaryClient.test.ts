import { keepToken } from '../../foundation/session/token';
import { fetchStaffSalary } from './salaryClient';

test.each([
  ['owner', undefined, true],
  ['manager', '0', true],
  ['factory_manager', undefined, false],
  ['admin', 1, true],
  ['salesman', '0', false],
])('whether a %s with the manager flag %j sees the team', async (role, is_manager, isManager) => {
  await keepToken(office.tokenFor(3));
  const text = JSON.stringify({ success: true, data: { name: 'Suresh Patil', role, is_manager } });
  office.faults.add({ on: 'kq_get_staff_account_details', kind: 'text', text });
  expect(await fetchStaffSalary()).toMatchObject({ isManager });
});
