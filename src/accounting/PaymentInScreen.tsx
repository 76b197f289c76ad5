import { PaymentPage } from './PaymentPage';
import { PAYMENTS_IN } from './paymentSides';

type Props = { active: boolean; onBack: () => void };

export const PaymentInScreen = (props: Props) => <PaymentPage side={PAYMENTS_IN} {...props} />;
