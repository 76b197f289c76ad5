import { tellFailure } from '../alerts/alertStore';
import { onSetAside } from '../storage/orderedStore';
import { onNotKept } from '../storage/unfinished';
import { onNotStored } from './outbox';

onSetAside.add((content) =>
  tellFailure(
    'Saved data not readable',
    `This phone cannot read ${content}. It was put aside and is not lost: please tell the office.`,
  ),
);

onNotStored.add(() =>
  tellFailure(
    'Not saved on this phone',
    'The phone has no room for what waits to be sent. Keep the app open until it is sent, and free some storage.',
  ),
);

onNotKept.add(() =>
  tellFailure(
    'Not saved on this phone',
    'The phone has no room for open bills and what is typed. After a restart a bill that is saved already may stand open again: do not save it twice. Please free some storage.',
  ),
);
