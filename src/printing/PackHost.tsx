import { useEffect, useState } from 'react';
import { ScriptBox } from '../platform/ScriptBox';
import type { PackEngine } from './PackEngine';

/** Mounts the hidden sandbox in which a print pack draws. */
export function PackHost({ engine }: { engine: PackEngine }) {
  const [boxNumber, setBoxNumber] = useState(0);
  useEffect(() => engine.attach(() => setBoxNumber((last) => last + 1)), [engine]);
  return <ScriptBox key={boxNumber} onOpen={engine.open} onMessage={engine.hear} onGone={engine.close} />;
}
