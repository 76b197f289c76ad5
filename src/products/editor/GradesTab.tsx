import { useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { showQuestionAlert } from '../../foundation/alerts/alertStore';
import { Field } from '../../foundation/kit/Field';
import { Icon } from '../../foundation/kit/Icon';
import { Panel } from '../../foundation/kit/Panel';
import { RemoveButton } from '../../foundation/kit/RemoveButton';
import { SoftButton } from '../../foundation/kit/SoftButton';
import { Text } from '../../foundation/kit/Text';
import { colors, type } from '../../foundation/look/tokens';
import { stockUnit } from '../../foundation/texts/quantity';
import { haptics } from '../../platform/haptics';
import { Photo } from '../../platform/Photo';
import { productStyles } from '../productStyles';
import { useProductEditor } from './editorContext';
import { GradeNumber } from './GradeNumber';
import { photoOfGrade } from './photos/formPhotos';
import { gradeWithoutRate } from './productFormFault';
import { type GradeEntry, newGradeEntry } from './productForm';
import { StockDialog } from './StockDialog';
import { TabHead } from './TabHead';

/** The qualities of a product, each with a photo, a rate and a stock of its own. */
export function GradesTab() {
  const { session, state } = useProductEditor();
  const { grades } = state.form;
  const [countedKey, setCountedKey] = useState('');
  const counted = grades.find(({ key }) => key === countedKey);
  return (
    <>
      <TabHead title="Quality Grades" text="Each grade has its own photo, selling rate, cost, and stock.">
        <SoftButton
          icon="plus"
          text="Add Grade"
          onPress={() => {
            haptics.selection();
            session.change({ grades: [...grades, newGradeEntry()] });
          }}
        />
      </TabHead>
      {grades.map((grade, nth) => (
        <GradeCard key={grade.key} grade={grade} isFirst={!nth} onCount={() => setCountedKey(grade.key)} />
      ))}
      {counted && <StockDialog key={countedKey} grade={counted} onClose={() => setCountedKey('')} />}
    </>
  );
}

type CardProps = { grade: GradeEntry; isFirst: boolean; onCount: () => void };

function GradeCard({ grade, isFirst, onCount }: CardProps) {
  const { session, state, isOwner, registerField, openPhotoPicker, showToast } = useProductEditor();
  const { form, uploads } = state;
  const unit = stockUnit(form.unit);
  const photo = photoOfGrade(form, grade.key);
  const name = grade.name.trim() || 'this grade';

  function remove(): void {
    haptics.selection();
    const drop = () =>
      session.updateForm((now) => ({ ...now, grades: now.grades.filter(({ key }) => key !== grade.key) }));
    if (!grade.id) return drop();
    showQuestionAlert(
      'Remove Quality Grade',
      `Deactivate grade "${grade.name}"? Historical bills and sales will keep this grade intact.${
        grade.stock > 0 ? ` The ${grade.stock} ${unit} in stock leave the books with it.` : ''
      }`,
      [
        { text: 'Cancel', style: 'cancel' },
        {
          text: 'Remove',
          style: 'destructive',
          onPress: () => {
            drop();
            showToast('info', `Removed "${grade.name}" grade.`);
          },
        },
      ],
    );
  }

  return (
    <Panel style={styles.card}>
      <View style={styles.top}>
        <Pressable
          accessibilityRole="button"
          accessibilityLabel={`Photo of ${name}`}
          onPress={() => openPhotoPicker('source', grade.key)}
          style={({ pressed }) => [productStyles.gradePhotoBtn, styles.photo, pressed && { opacity: 0.7 }]}
        >
          {photo ? (
            <Photo url={photo} />
          ) : (
            <>
              <Icon name="camera" size={16} color={colors.primary} />
              <Text style={styles.photoText}>Photo</Text>
            </>
          )}
          {uploads[photo] && (
            <View style={styles.upload}>
              <Icon
                name={uploads[photo] === 'failed' ? 'alert-triangle' : 'upload-cloud'}
                size={16}
                color={colors.white}
              />
            </View>
          )}
        </Pressable>
        <View style={styles.name}>
          <Field
            ref={isFirst ? registerField('grade') : undefined}
            label="Grade Name *"
            value={grade.name}
            onChange={(text) => session.updateGrade(grade.key, { name: text })}
            placeholder="e.g. Regular, Super, Jumbo"
            autoCapitalize="words"
            returnKeyType="done"
          />
        </View>
        <RemoveButton label={`Remove ${name}`} onPress={remove} />
      </View>
      <View style={styles.numbers}>
        <GradeNumber
          ref={grade === gradeWithoutRate(state) ? registerField('rate') : undefined}
          grade={grade}
          name="rate"
          label={`Rate / ${form.unit} *`}
          placeholder="0.00"
        />
        {isOwner && (
          <GradeNumber grade={grade} name="cost" label={`Cost / ${form.unit}`} placeholder="0.00" />
        )}
        {!grade.id && <GradeNumber grade={grade} name="openingStock" label={`Opening Stock (${unit})`} />}
      </View>
      {!!grade.id && (
        <View style={styles.stock}>
          <Text style={styles.stockText}>{`Stock: ${grade.stock} ${unit}`}</Text>
          <SoftButton
            icon="sliders"
            text="Adjust Stock"
            label={`Adjust stock of ${name}`}
            onPress={onCount}
          />
        </View>
      )}
    </Panel>
  );
}

const styles = StyleSheet.create({
  card: { gap: 12 },
  top: { flexDirection: 'row', alignItems: 'flex-end', gap: 10 },
  photo: { alignItems: 'center', justifyContent: 'center', gap: 2, backgroundColor: colors.primarySoft },
  photoText: { ...type.mark, color: colors.primary },
  upload: {
    ...StyleSheet.absoluteFill,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.backdrop,
  },
  name: { flex: 1 },
  numbers: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'flex-end', gap: 12 },
  stock: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: 12 },
  stockText: { flexShrink: 1, ...type.figure, color: colors.text },
});
