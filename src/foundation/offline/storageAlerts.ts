import { showErrorAlert } from '../alerts/alertStore';
import { onDamagedData } from '../storage/createListStore';
import { onDraftsNotStored } from '../storage/drafts';
import { onJobNotStored } from './outbox';

onDamagedData.add((content) =>
  showErrorAlert(
    'Saved data not readable',
    `This phone cannot read ${content}. It was put aside and is not lost: please tell the office.`,
  ),
);

onJobNotStored.add(() =>
  showErrorAlert(
    'Not saved on this phone',
    'The phone has no room for what waits to be sent. Keep the app open until it is sent, and free some storage.',
  ),
);

onDraftsNotStored.add(() =>
  showErrorAlert(
    'Not saved on this phone',
    'The phone has no room for open bills and what is typed. After a restart a bill that is saved already may stand open again: do not save it twice. Please free some storage.',
  ),
);
