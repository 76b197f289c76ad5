import { showInAppToast } from '../../foundation/alerts/alertStore';
import { outbox } from '../../foundation/offline/outbox';

/** A step that was taken without a connection and refused later leaves no other trace. */
outbox.subscribe((event) => {
  if (event.type === 'refused' && event.job.dropOnRefusal && event.job.page === 'orders')
    showInAppToast('error', `${event.job.label}: ${event.error}`);
});
