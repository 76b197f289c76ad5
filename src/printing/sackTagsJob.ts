import { SHOP_NAME } from '../foundation/config';
import type { PrinterSettings } from './printerSettings';
import { labelJobHeader, shopNameCommand, tsplJob } from './tspl';

function lotTag(lot: string): string[] {
  // More than five digits need a smaller font, or the last ones would be cut off.
  const [small, large] = lot.length > 5 ? ['2', '3'] : ['3', '4'];
  return [
    'CLS',
    'BOX 6,6,394,194,2',
    `QRCODE 16,14,M,5,A,0,"KVR-LOT:${lot}"`,
    `TEXT 20,150,"${small}",0,1,1,"#${lot}"`,
    'BAR 148,8,2,184',
    'TEXT 158,14,"3",0,1,1,"KVR WAREHOUSE"',
    'BAR 154,42,238,2',
    `TEXT 158,52,"${large}",0,1,1,"LOT #${lot}"`,
    'BAR 154,88,238,2',
    'TEXT 158,98,"2",0,1,1,"* SCAN TO ASSIGN *"',
    'TEXT 158,124,"2",0,1,1,"RAW SACK INVENTORY"',
    'BAR 154,148,238,2',
    ...shopNameCommand(158, 158, SHOP_NAME),
    'PRINT 1,1',
  ];
}

/**
 * Tags of 50 × 25 mm for sacks, numbered from `start`. What a sack contains is entered when its tag is scanned for
 * the first time.
 */
export function sackTagsJob(start: number, count: number, roll: PrinterSettings): Uint8Array {
  const tags = Array.from({ length: count }, (_, at) => lotTag(String(start + at).padStart(5, '0')));
  return tsplJob([...labelJobHeader(50, 25, roll), ...tags.flat()]);
}
