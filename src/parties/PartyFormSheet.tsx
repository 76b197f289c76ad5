import { type ReactNode, useState } from 'react';
import { Keyboard, ScrollView, StyleSheet, View } from 'react-native';
import type { Edit } from '../foundation/forms/edit';
import type { Leavable } from '../foundation/forms/useForm';
import { column } from '../foundation/look/formStyles';
import { BigButton } from '../foundation/kit/BigButton';
import { Field } from '../foundation/kit/Field';
import { Hint } from '../foundation/kit/Hint';
import { PageSheet } from '../foundation/kit/PageSheet';
import { Panel } from '../foundation/kit/Panel';
import { Problem } from '../foundation/kit/Problem';
import { isRefusal, reasonOf } from '../foundation/requests/failures';
import { SCREEN_X, SECTION_Y } from '../foundation/look/tokens';
import {
  readAmount,
  readGstin,
  readMobile,
  readPin,
  readSigned,
  readWhole,
  valueOr,
} from '../foundation/texts/typed';
import type { Reads, TypedAs } from '../foundation/kit/TextInput';
import { haptics } from '../platform/haptics';

export type PartyField =
  | 'name'
  | 'mobile'
  | 'whatsapp'
  | 'address'
  | 'city'
  | 'state'
  | 'pincode'
  | 'gstin'
  | 'notes'
  | 'creditLimit'
  | 'creditGraceDays'
  | 'openingBalance';

type Texts<Name extends PartyField> = Readonly<Record<Name, string>>;
type Form<Name extends PartyField> = Leavable & {
  now: Texts<Name>;
  edit: Edit<Texts<Name>>;
  change: (parts: Partial<Texts<Name>>) => void;
};

type Card<Name> = { title: string; fields: [Name, label: string][]; note?: string; extra?: ReactNode };

/** What is typed into a field that holds more than words. */
const KINDS: Partial<Record<PartyField, TypedAs>> = {
  mobile: { keyboardType: 'phone-pad', reads: readMobile },
  whatsapp: { keyboardType: 'phone-pad', reads: readMobile },
  pincode: { keyboardType: 'number-pad', reads: readPin },
  gstin: { reads: readGstin },
  creditLimit: { keyboardType: 'numeric', reads: readAmount },
  creditGraceDays: { keyboardType: 'number-pad', reads: readWhole },
  openingBalance: { keyboardType: 'numeric', reads: readSigned },
};

const asItStands: Reads = (text) => ({ is: 'read', value: text });

/** A form as it is saved. What nobody can read has stood in the record all along, or was asked about. */
export const readTexts = <Form extends object>(form: Form): Form =>
  Object.fromEntries(
    Object.entries(form).map(([name, text]) => {
      const reads = KINDS[name as PartyField]?.reads;
      return [name, reads ? String(valueOr(reads(text), text)) : text];
    }),
  ) as Form;

type Props<Name extends PartyField> = {
  title: string;
  subtitle: string;
  cards: Card<Name>[];
  form: Form<Name>;
  submitLabel: string;
  busyLabel: string;
  onSave: () => Promise<void>;
  /** What to say of a failure without words. */
  otherwise: string;
  /** Nobody answered, so it may be saved all the same. */
  onUnsure: () => void;
  onClose: () => void;
};

/** The form of a customer. It cannot be left while it is being saved. */
export function PartyFormSheet<Name extends PartyField>({
  title,
  subtitle,
  cards,
  form,
  submitLabel,
  busyLabel,
  onSave,
  otherwise,
  onUnsure,
  onClose,
}: Props<Name>) {
  const [error, setError] = useState('');
  const [busy, setBusy] = useState(false);

  async function save(): Promise<void> {
    haptics.medium();
    Keyboard.dismiss();
    setError('');
    setBusy(true);
    try {
      await onSave();
      haptics.success();
    } catch (problem) {
      haptics.error();
      setError(reasonOf(problem, otherwise));
      setBusy(false);
      if (!isRefusal(problem)) onUnsure();
    }
  }

  return (
    <PageSheet
      title={title}
      subtitle={subtitle}
      onBack={() => form.leave(onClose)}
      locked={busy}
      foot={
        <>
          <Problem text={error} />
          <BigButton
            submits
            text={submitLabel}
            busy={busy}
            busyText={busyLabel}
            onPress={() => void save()}
          />
        </>
      }
    >
      <ScrollView keyboardShouldPersistTaps="handled">
        {/* What is entered from now on would be in no save, and go with the form. */}
        <View style={styles.content} pointerEvents={busy ? 'none' : 'auto'}>
          {form.isBegun && <Hint text="Typed before and not known to be saved." />}
          {cards.map(({ title, fields, note, extra }) => (
            <Panel key={title} title={title} style={styles.card}>
              {fields.map(([name, label]) => (
                <Field
                  key={name}
                  label={label}
                  value={form.now[name]}
                  onChange={(text) => form.change({ [name]: text } as Partial<Texts<Name>>)}
                  {...KINDS[name]}
                  // What a record has had all along is no slip of whoever changes something else.
                  {...(!(name in form.edit.is) && { reads: asItStands })}
                  autoCapitalize={name === 'gstin' ? 'characters' : undefined}
                />
              ))}
              {extra}
              {!!note && <Hint text={note} />}
            </Panel>
          ))}
        </View>
      </ScrollView>
    </PageSheet>
  );
}

const styles = StyleSheet.create({
  content: { ...column(840), gap: SECTION_Y, padding: SCREEN_X },
  card: { gap: 12 },
});
