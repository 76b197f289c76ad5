import type { CatalogCategory } from '../../foundation/records/catalogRecords';
import { ReadyMessagesPage } from './ReadyMessagesPage';

type Props = {
  visible: boolean;
  categories: readonly CatalogCategory[];
  /** Sends the cards of the category of this name. */
  onSelectCategory: (name: string) => void;
  onClose: () => void;
};

/** The counter's own, which the back office has no cards for. */
const MADE_HERE = ['all', 'most_sold'];

export const CategoryCardsPickerModal = ({ visible, categories, onSelectCategory, onClose }: Props) => (
  <ReadyMessagesPage
    visible={visible}
    title="Send Category Catalog"
    subtitle="Send interactive category cards to customer"
    messages={categories
      .filter(({ id, name }) => name && !MADE_HERE.includes(id))
      .map(({ name }) => ({
        key: name,
        icon: 'grid',
        title: name,
        text: 'Tap to send category items to WhatsApp',
      }))}
    endIcon="send"
    empty="No categories yet."
    onSend={onSelectCategory}
    onClose={onClose}
  />
);
