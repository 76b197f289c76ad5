import { addFailure } from '../../foundation/alerts/alertStore';
import { outbox } from '../../foundation/offline/outbox';

/**
 * A step that was taken without a connection and refused later leaves no other trace. Whoever took it may
 * have handed the bag over since, and often several are refused at once.
 */
outbox.subscribe((event) => {
  if (event.type === 'refused' && event.job.dropOnRefusal && event.job.page === 'orders')
    addFailure('Status Error', `${event.job.label}: ${event.error}`);
});
