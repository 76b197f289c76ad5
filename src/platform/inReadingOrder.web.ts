/** Sorts views that may overtake each other. Screen readers and the Tab key follow this order. */
export const inReadingOrder = <View>(views: View[], placeOf: (view: View) => number): View[] =>
  [...views].sort((one, other) => placeOf(one) - placeOf(other));
