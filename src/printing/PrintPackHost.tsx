import { useEffect, useState } from 'react';
import { ScriptSandbox } from '../platform/ScriptSandbox';
import type { PrintPackEngine } from './PrintPackEngine';

/** Mounts the hidden sandbox in which a print pack draws. */
export function PrintPackHost({ engine }: { engine: PrintPackEngine }) {
  const [boxNumber, setBoxNumber] = useState(0);
  useEffect(() => engine.attach(() => setBoxNumber((last) => last + 1)), [engine]);
  return <ScriptSandbox key={boxNumber} onOpen={engine.open} onMessage={engine.hear} onGone={engine.close} />;
}
