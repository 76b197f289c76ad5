import { StyleSheet, View } from 'react-native';
import { showErrorAlert, showInfoAlert, showSuccessAlert } from '../../foundation/alerts/alertStore';
import { SoftButton } from '../../foundation/kit/SoftButton';
import { openTelephone, openWhatsApp } from '../../foundation/links/outsideLinks';
import { describeError } from '../../foundation/requests/failures';
import { isTablet } from '../../foundation/look/tablet';
import { colors } from '../../foundation/look/tokens';
import { useNamedLock } from '../../foundation/turns/useNamedLock';
import { haptics } from '../../platform/haptics';
import { sendPaymentReminder } from '../partiesClient';
import type { Party } from '../partyRecords';

type Props = {
  party: Party;
  isReceiving: boolean;
  onReceive: () => void;
};

const WHATSAPP_COLORS = { color: colors.whatsappStrong, background: colors.successPale };

/** Buttons to call or message a party; for customers also to remind them of dues and to record a payment. */
export function PartyActions({ party, isReceiving, onReceive }: Props) {
  const { id, name, mobile, whatsapp, partyType, creditBalance } = party;
  const { running, start } = useNamedLock(`due message to ${id}`);

  function remind(): void {
    if (creditBalance <= 0) return showInfoAlert('No Due', 'This customer has no outstanding balance.');
    void start(async () => {
      try {
        await sendPaymentReminder(id);
        haptics.success();
        showSuccessAlert('Reminder Queued', `WhatsApp payment reminder sent to ${name}.`);
      } catch (problem) {
        haptics.error();
        showErrorAlert('Reminder', describeError(problem, 'Could not send reminder.'));
      }
    });
  }

  return (
    <View style={styles.bar}>
      <SoftButton
        {...BUTTON_PROPS}
        icon="phone"
        text="Call"
        disabled={!mobile}
        onPress={() => void openTelephone(mobile)}
      />
      <SoftButton
        {...BUTTON_PROPS}
        {...WHATSAPP_COLORS}
        icon="message-circle"
        text="WhatsApp"
        disabled={!whatsapp}
        onPress={() => void openWhatsApp(whatsapp)}
      />
      {partyType === 'customer' && (
        <>
          <SoftButton
            {...BUTTON_PROPS}
            icon="bell"
            text={running ? 'Sending…' : 'Remind'}
            busy={running}
            onPress={remind}
          />
          <SoftButton
            {...BUTTON_PROPS}
            icon={isReceiving ? 'chevron-up' : 'arrow-down-left'}
            text="Receive"
            color={colors.white}
            background={colors.primary}
            onPress={onReceive}
          />
        </>
      )}
    </View>
  );
}

// Two buttons in a row on a phone, all four in one row on a tablet.
const BUTTON_PROPS = { style: { flexGrow: 1, flexBasis: isTablet ? 0 : '40%', minHeight: 44 } } as const;

const styles = StyleSheet.create({ bar: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 } });
