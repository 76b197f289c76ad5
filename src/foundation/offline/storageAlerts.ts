import { tellFailure } from '../alerts/alertStore';
import { onSetAside } from '../storage/orderedStore';
import { onNotStored } from './outbox';

const CONTENTS: Record<string, string> = {
  '@kvr_offline_bills_queue': 'the bills that wait to be sent',
  '@kvr_offline_prints_queue': 'the prints that wait to be sent',
  '@kvr_outbox_v1': 'the changes that wait to be sent',
  '@kvr_customers_cache': 'its list of customers',
};

onSetAside.add((key) =>
  tellFailure(
    'Saved data not readable',
    `This phone cannot read ${CONTENTS[key] ?? 'some of its saved data'}. It was put aside and is not lost: please tell the office.`,
  ),
);

onNotStored.add(() =>
  tellFailure(
    'Not saved on this phone',
    'The phone has no room for what waits to be sent. Keep the app open until it is sent, and free some storage.',
  ),
);
