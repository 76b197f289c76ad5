import type { PrinterSettings } from './printerSettings';
import { tsplJob } from './tspl';

/** A test label with a frame along its edges and the settings that were used. Sizes are in millimetres. */
export function testLabelJob(
  { w, h }: { w: number; h: number },
  { gapMm, density }: PrinterSettings,
): Uint8Array {
  const [right, bottom] = [Math.round(w * 8), Math.round(h * 8)];
  const middle = Math.round(bottom / 2);
  return tsplJob([
    `SIZE ${w} mm,${h} mm`,
    `GAP ${gapMm} mm,0 mm`,
    'DIRECTION 1,0',
    `DENSITY ${density}`,
    'CLS',
    `BOX 8,8,${right - 8},${bottom - 8},4`,
    `TEXT 24,${middle - 28},"3",0,2,2,"KVR TEST"`,
    `TEXT 24,${middle + 24},"2",0,1,1,"${w}x${h} mm  gap ${gapMm}  density ${density}"`,
    'PRINT 1,1',
  ]);
}
