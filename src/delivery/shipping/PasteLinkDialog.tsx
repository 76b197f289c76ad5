import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { MAP_HOST, SHOP_POSITION } from '../../foundation/config';
import { Dialog } from '../../foundation/kit/Dialog';
import { Field } from '../../foundation/kit/Field';
import { SheetButtons } from '../../foundation/kit/SheetButtons';
import { SheetHeader } from '../../foundation/kit/SheetHeader';
import { SCREEN_X } from '../../foundation/look/tokens';
import { clipboard } from '../../platform/clipboard';

type Props = { busy: boolean; onUse: (link: string) => void; onClose: () => void };

const { lat, lng } = SHOP_POSITION;

/** Dialog for a location link that a customer has sent. It starts with the text from the clipboard. */
export function PasteLinkDialog({ busy, onUse, onClose }: Props) {
  const [link, setLink] = useState('');
  useEffect(() => {
    clipboard.paste().then(
      (copied) => setLink((typed) => typed || copied.trim()),
      () => {},
    );
  }, []);
  const wanted = link.trim();
  return (
    <Dialog visible onClose={onClose}>
      <SheetHeader
        title="Paste location link"
        subtitle={`Google Maps or WhatsApp location link, or "${lat}, ${lng}".`}
        onClose={onClose}
      />
      <View style={styles.form}>
        <Field
          label="Location link"
          value={link}
          onChange={setLink}
          placeholder={`${MAP_HOST}/maps…`}
          autoCapitalize="none"
          autoCorrect={false}
          multiline
        />
      </View>
      <SheetButtons
        submitLabel="Use location"
        busy={busy}
        mayLeave
        disabled={!wanted}
        onCancel={onClose}
        onSubmit={() => onUse(wanted)}
      />
    </Dialog>
  );
}

const styles = StyleSheet.create({ form: { paddingHorizontal: SCREEN_X, paddingVertical: 14 } });
