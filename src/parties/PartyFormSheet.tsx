import { type ReactNode, useState } from 'react';
import { Keyboard, ScrollView, StyleSheet, View } from 'react-native';
import type { Edit } from '../foundation/forms/edit';
import type { ClosableForm } from '../foundation/forms/useForm';
import { centeredColumn } from '../foundation/look/formStyles';
import { BigButton } from '../foundation/kit/BigButton';
import { Field } from '../foundation/kit/Field';
import { Hint, RestoredHint } from '../foundation/kit/Hint';
import { PageSheet } from '../foundation/kit/PageSheet';
import { Panel } from '../foundation/kit/Panel';
import { InlineError } from '../foundation/kit/InlineError';
import { describeError, isRefusal } from '../foundation/requests/failures';
import { SCREEN_X, SECTION_Y } from '../foundation/look/tokens';
import {
  readAmount,
  readGstin,
  readMobile,
  readPinCode,
  readSignedAmount,
  readWholeNumber,
  valueOr,
} from '../foundation/texts/typedInput';
import type { FieldReader, ReaderProps } from '../foundation/kit/TextInput';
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

/** The text in each field of the form. */
type Texts<Name extends PartyField> = Readonly<Record<Name, string>>;
type Form<Name extends PartyField> = ClosableForm & {
  now: Texts<Name>;
  edit: Edit<Texts<Name>>;
  change: (parts: Partial<Texts<Name>>) => void;
};

type Card<Name> = { title: string; fields: [Name, label: string][]; note?: string; extra?: ReactNode };

/** Keyboard and parser of the fields that hold more than plain text. */
const FIELD_INPUTS: Partial<Record<PartyField, ReaderProps>> = {
  mobile: { keyboardType: 'phone-pad', reads: readMobile },
  whatsapp: { keyboardType: 'phone-pad', reads: readMobile },
  pincode: { keyboardType: 'number-pad', reads: readPinCode },
  gstin: { reads: readGstin },
  creditLimit: { keyboardType: 'numeric', reads: readAmount },
  creditGraceDays: { keyboardType: 'number-pad', reads: readWholeNumber },
  openingBalance: { keyboardType: 'numeric', reads: readSignedAmount },
};

const acceptAnyText: FieldReader = (text) => ({ is: 'read', value: text });

/**
 * Normalises the changed texts for saving, for example "1,500" to "1500". A text that cannot be parsed stays as it is.
 */
export const normalizePartyTexts = <Form extends object>(
  form: Form,
  changed: readonly (keyof Form)[],
): Form =>
  Object.fromEntries(
    Object.entries(form).map(([name, text]) => {
      const isChanged = changed.includes(name as keyof Form);
      const reads = isChanged && FIELD_INPUTS[name as PartyField]?.reads;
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
  /** Shown if saving fails with an error that has no message of its own. */
  fallbackError: string;
  /** Called when saving failed without a clear refusal: the record may have been saved all the same. */
  onUnsure: () => void;
  onClose: () => void;
};

/** Form for adding or editing a customer. It cannot be closed while it is being saved. */
export function PartyFormSheet<Name extends PartyField>({
  title,
  subtitle,
  cards,
  form,
  submitLabel,
  busyLabel,
  onSave,
  fallbackError,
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
      setError(describeError(problem, fallbackError));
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
          <InlineError text={error} />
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
        {/* Locked while saving, because later input would not be saved. */}
        <View style={styles.content} pointerEvents={busy ? 'none' : 'auto'}>
          {form.hasRestoredInput && <RestoredHint />}
          {cards.map(({ title, fields, note, extra }) => (
            <Panel key={title} title={title} style={styles.card}>
              {fields.map(([name, label]) => (
                <Field
                  key={name}
                  label={label}
                  value={form.now[name]}
                  onChange={(text) => {
                    // Clear the error here too, because `save` is not called while a field is unclear.
                    setError('');
                    form.change({ [name]: text } as Partial<Texts<Name>>);
                  }}
                  {...FIELD_INPUTS[name]}
                  // Do not validate a value that was already on record: the user may be changing something else.
                  {...(!(name in form.edit.is) && { reads: acceptAnyText })}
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
  content: { ...centeredColumn(840), gap: SECTION_Y, padding: SCREEN_X },
  card: { gap: 12 },
});
