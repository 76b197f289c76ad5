import { type AddressInfo, connect, createServer, type Socket } from 'node:net';
import type { BackOffice } from '../backoffice/server.ts';

/**
 * 100 Mbit per second, like the shop's best connection. Without this, data on the same machine would arrive at
 * once.
 */
const BYTES_PER_MS = 12_500;

/** Passes data on, but no faster than `BYTES_PER_MS`. */
function slowly(from: Socket, to: Socket): void {
  let free = performance.now();
  from.on('data', (bytes) => {
    from.pause();
    free = Math.max(free, performance.now()) + bytes.length / BYTES_PER_MS;
    setTimeout(
      () => {
        to.write(bytes);
        from.resume();
      },
      Math.max(0, free - performance.now()),
    );
  });
  from.on('end', () => to.end());
}

/** Slows down the answers of a back office to all phones that are opened from now on. */
export async function throttleConnection(office: BackOffice): Promise<void> {
  const port = Number(new URL(office.url).port);
  const line = createServer((phone) => {
    const back = connect(port, '127.0.0.1');
    phone.pipe(back);
    slowly(back, phone);
    for (const end of [phone, back]) end.on('error', () => [phone, back].forEach((one) => one.destroy()));
  });
  await new Promise<void>((resolve) => line.listen(0, '127.0.0.1', resolve));
  line.unref();
  office.url = `http://127.0.0.1:${(line.address() as AddressInfo).port}`;
}
