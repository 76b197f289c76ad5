import type * as React from 'react';

type Props = Record<string, unknown>;

const react = jest.requireActual<typeof React>('react');

/** What the parts that keep themselves from being drawn again were given each time they were drawn. */
export const drawn: Props[] = [];

function memo(Part: React.ComponentType<Props>, isSame?: (before: Props, after: Props) => boolean) {
  if (typeof Part !== 'function') return react.memo(Part, isSame);
  const draw = Part as (props: Props) => React.ReactNode;
  return react.memo((props: Props) => {
    drawn.push(props);
    return draw(props);
  }, isSame);
}

/** React as it is, which also notes that. A test takes it with `jest.mock('react', () => require('…/drawnReact'))`. */
module.exports = { ...react, memo, drawn };
