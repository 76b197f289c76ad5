/**
 * Loads what runs as long as somebody is signed in: each of these says so itself with `whileSignedIn`.
 * An area whose pages may never be opened has its services loaded from here.
 */
import '../catalogue/catalogue';
import '../factory/alerts/missedBatches';
import '../foundation/offline/probe';
import '../foundation/offline/sync';
import '../foundation/session/heartbeat';
import '../inbox/writing/sending';
import '../notifications/arrivals';
import '../notifications/cardRules';
import '../ringing/pushRegistration';
import '../orders/steps/refusedSteps';
import '../counter/billing/billing';
import '../counter/billing/saveOrder';
import '../products/sentChanges';
