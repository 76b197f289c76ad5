import { useState } from 'react';
import { View } from 'react-native';
import { SearchInput } from '../../foundation/kit/SearchInput';
import { SCREEN_X } from '../../foundation/look/tokens';
import { searchByWords } from '../../foundation/texts/wordSearch';
import { CategoryEditModal } from '../CategoryEditModal';
import { ChoiceButton } from './ChoiceButton';
import { ChoiceSheet } from './ChoiceSheet';
import { useProductEditor } from './editorContext';

const NEW = 'new';

/** Chooses the category of a product. A missing category can be created here. */
export function CategoryChoice() {
  const { session, state, categories, onCategoryCreated } = useProductEditor();
  const { categoryId } = state.form;
  const [open, setOpen] = useState(false);
  const [naming, setNaming] = useState(false);
  const [search, setSearch] = useState('');
  const wanted = search.trim();
  const current = categories.find(({ id }) => id === categoryId);
  const found = searchByWords(categories, search, ({ name }) => [name]);
  const choose = (id: number): void => {
    session.change({ categoryId: id });
    setOpen(false);
  };
  return (
    <>
      <ChoiceButton
        label="Category *"
        text={current?.name ?? 'Select Category'}
        isEmpty={!current}
        onPress={() => setOpen(true)}
      />
      <ChoiceSheet
        visible={open}
        title="Select Category"
        subtitle="Assign product to category"
        groups={[
          { choices: [{ value: NEW, label: wanted ? `Create "${wanted}"` : 'New category', icon: 'plus' }] },
          { choices: found.map(({ id, name }) => ({ value: String(id), label: name })) },
        ]}
        value={String(categoryId)}
        onPick={(id) => (id === NEW ? setNaming(true) : choose(Number(id)))}
        onClose={() => setOpen(false)}
      >
        <View style={{ paddingHorizontal: SCREEN_X, paddingTop: 12 }}>
          <SearchInput value={search} onChange={setSearch} placeholder="Search categories…" />
        </View>
      </ChoiceSheet>
      <CategoryEditModal
        visible={naming}
        category={{ name: wanted }}
        onClose={() => setNaming(false)}
        onSaved={(id, name) => {
          onCategoryCreated(id, name);
          // Keep the choice if another category was chosen while the new one was being saved.
          if (session.store.getState().form.categoryId !== categoryId) return;
          choose(id);
          setSearch('');
        }}
      />
    </>
  );
}
