import { PaymentPage } from './PaymentPage';
import { PAYMENTS_OUT } from './paymentSides';

type Props = { active: boolean; onBack: () => void };

export const PaymentOutScreen = (props: Props) => <PaymentPage side={PAYMENTS_OUT} {...props} />;
