import type { CatalogCategory } from '../../foundation/records/catalogRecords';
import { ReadyMessagesPage } from './ReadyMessagesPage';

type Props = {
  visible: boolean;
  categories: readonly CatalogCategory[];
  /** Called with the name of the category whose cards are to be sent. */
  onSelectCategory: (name: string) => void;
  onClose: () => void;
};

/** Categories that only the app has, so there are no cards for them in the back office. */
const APP_ONLY_IDS = ['all', 'most_sold'];

export const CategoryCardsPickerModal = ({ visible, categories, onSelectCategory, onClose }: Props) => (
  <ReadyMessagesPage
    visible={visible}
    title="Send Category Catalog"
    subtitle="Send interactive category cards to customer"
    messages={categories
      .filter(({ id, name }) => name && !APP_ONLY_IDS.includes(id))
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
