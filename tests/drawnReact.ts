import type * as React from 'react';

type Props = Record<string, unknown>;

const react = jest.requireActual<typeof React>('react');

/** The props of all `memo` components, noted each time that one is rendered. */
export const drawn: Props[] = [];

function memo(Part: React.ComponentType<Props>, isSame?: (before: Props, after: Props) => boolean) {
  if (typeof Part !== 'function') return react.memo(Part, isSame);
  const draw = Part as (props: Props) => React.ReactNode;
  return react.memo((props: Props) => {
    drawn.push(props);
    return draw(props);
  }, isSame);
}

/**
 * React, with a `memo` that fills `drawn`. A test uses it with `jest.mock('react', () => require('…/drawnReact'))`.
 */
module.exports = { ...react, memo, drawn };
