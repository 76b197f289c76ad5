import { useEffect, useState } from 'react';
import { ScriptBox } from '../platform/ScriptBox';
import type { PackEngine } from './PackEngine';

/** Keeps the box in which a print pack draws. Nobody sees it. */
export function PackHost({ engine }: { engine: PackEngine }) {
  const [box, setBox] = useState(0);
  useEffect(() => engine.attach(() => setBox((last) => last + 1)), [engine]);
  return <ScriptBox key={box} onOpen={engine.open} onMessage={engine.hear} onGone={engine.close} />;
}
