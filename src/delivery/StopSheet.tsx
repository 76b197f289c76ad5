import type { ReactNode } from 'react';
import { ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native';
import { label } from '../foundation/look/formStyles';
import { BottomSheet } from '../foundation/kit/BottomSheet';
import { Field } from '../foundation/kit/Field';
import { Hint } from '../foundation/kit/Hint';
import { SheetButtons } from '../foundation/kit/SheetButtons';
import { SheetHeader } from '../foundation/kit/SheetHeader';
import { Text } from '../foundation/kit/Text';
import { rupees } from '../foundation/texts/amounts';
import type { GeoPosition } from '../foundation/links/outsideLinks';
import { colors, radius, SCREEN_X, type } from '../foundation/look/tokens';
import { DropAddress } from './DropAddress';
import { DropCash } from './DropCash';
import { DropCustomer } from './DropCustomer';
import type { ChangeDrop, Drop } from './drops';
import { findCustomerPin } from './findPin';
import { RouteDisc } from './RouteMark';
import { usePinSearch } from './usePinSearch';

type Props = {
  drop: Drop;
  /** The drop's position in the route, from 0. */
  place: number;
  pickup: GeoPosition;
  onChange: ChangeDrop;
  onAskPin: (drop: Drop) => void;
  onRemove: () => void;
  onClose: () => void;
};

/** The sheet for one stop of a delivery run. Each change is saved immediately. */
export function StopSheet({ drop, place, pickup, onChange, onAskPin, onRemove, onClose }: Props) {
  const screen = useWindowDimensions();
  const pins = usePinSearch(onChange);
  const change = (fields: Partial<Drop>): void => onChange(drop.id, () => fields);
  const isOrder = !!drop.order_id;
  return (
    <BottomSheet visible onClose={onClose} style={{ maxHeight: screen.height * 0.92 }}>
      <SheetHeader
        title={`Drop ${place + 1}`}
        subtitle={isOrder ? `Order ${drop.order_no}` : undefined}
        picture={<RouteDisc color={colors.primary}>{place + 1}</RouteDisc>}
        onClose={onClose}
      />
      <ScrollView
        style={styles.scroll}
        contentContainerStyle={styles.content}
        keyboardShouldPersistTaps="handled"
        nestedScrollEnabled
      >
        <Section title="Customer">
          {isOrder ? (
            <Fixed text={drop.customer_name} note={drop.customer_phone && `+91 ${drop.customer_phone}`} />
          ) : (
            <DropCustomer
              drop={drop}
              onChange={change}
              onUnplaced={(chosen) => void pins.search(chosen, findCustomerPin)}
            />
          )}
        </Section>
        <DropAddress
          drop={drop}
          place={place}
          pickup={pickup}
          pins={pins}
          onChange={change}
          onAskPin={() => onAskPin(drop)}
        />
        <Section title="Collect from Customer">
          {isOrder ? (
            <Fixed
              text={
                drop.payment_mode === 'Cash'
                  ? `${rupees(drop.amount_to_collect)} cash on delivery`
                  : `${drop.isCredit ? 'Udhaar, on the customer’s account' : 'Already paid'} — collect nothing`
              }
              note="From the order. Change it on the order, not here."
            />
          ) : (
            <DropCash drop={drop} onChange={change} />
          )}
        </Section>
        <Field
          label="Note for Rider"
          value={drop.notes ?? ''}
          onChange={(notes) => change({ notes })}
          placeholder="Gate code, call before, floor…"
        />
      </ScrollView>
      <SheetButtons
        cancelLabel="Remove Drop"
        cancelColor={colors.danger}
        submitLabel="Done"
        onCancel={onRemove}
        onSubmit={onClose}
      />
    </BottomSheet>
  );
}

const Section = ({ title, children }: { title: string; children: ReactNode }) => (
  <View style={styles.section}>
    <Text style={label}>{title}</Text>
    {children}
  </View>
);

/** Read-only text from the order. */
const Fixed = ({ text, note }: { text: string; note: string }) => (
  <View style={styles.fixed}>
    <Text style={styles.text}>{text}</Text>
    {!!note && <Hint text={note} />}
  </View>
);

const styles = StyleSheet.create({
  scroll: { flexGrow: 0, flexShrink: 1 },
  content: { gap: 12, paddingHorizontal: SCREEN_X, paddingVertical: 14 },
  section: { gap: 6 },
  fixed: { gap: 2, padding: 12, borderRadius: radius.sm, backgroundColor: colors.surfaceMuted },
  text: { ...type.name, color: colors.text },
});
