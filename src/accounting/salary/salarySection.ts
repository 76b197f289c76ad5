import { create } from 'zustand';

type SalarySection = 'ledger' | 'attendance' | 'advances' | 'owner';

/** What the salary page shows. Whoever comes from a request that waits for a decision finds it there. */
export const useSalarySection = create<{ section: SalarySection }>(() => ({ section: 'ledger' }));

export const showSalarySection = (section: SalarySection): void => useSalarySection.setState({ section });
