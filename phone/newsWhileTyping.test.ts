import assert from 'node:assert/strict';
import { test } from 'node:test';
import { receive } from '../backoffice/inbox.ts';
import { FORMS, openForm, OWNER, titleOf, typeInForm } from './forms.ts';
import { phone } from './phone.ts';

const here = phone({ staffId: OWNER });

const MINUTE = 60_000;

for (const form of FORMS)
  test(`news leave ${titleOf(form)} alone`, async () => {
    await openForm(here, form);
    const { check } = await typeInForm(here);
    const { notifications, line, office, app } = here;

    await fetch(`${office.url}/demo/orders`, { method: 'POST' });
    const ring = office.shop.pushes.sent.find(({ data }) => data.ring)!;
    notifications.deliver(ring);
    await here.pass(2000);
    assert.ok(notifications.playing.size, 'The new order does not ring');
    notifications.deliver({ data: { type: 'order_ring_stop', ref_order_id: ring.data.order_id! } });
    await here.pass(2000);
    assert.ok(!notifications.playing.size, 'The order still rings after a colleague took it');
    check('an order that rang');

    receive(office.shop, office.shop.inbox.chats[0]!, { message: 'Order ready hai?' });
    await here.pass(MINUTE / 2);
    check('a message from a customer');

    line.state = 'cut';
    await here.pass(1.5 * MINUTE);
    line.state = 'up';
    await here.pass(MINUTE / 2);
    check('a lost line');

    app.putInFront(false);
    await here.pass(7 * MINUTE);
    app.putInFront(true);
    await here.pass(3000);
    check('seven minutes in another app');
  });
