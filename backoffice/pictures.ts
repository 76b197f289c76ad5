/*
 * Builds a product picture as one SVG string, from a shape, a hex colour and a numeric seed.
 * `drawProductSvg` paints the ground, then a shadow or a plate, and last the fragment that the
 * shape's entry in `DRAW` returns. Those entries place small drawings, each made around its own
 * origin, at spots on a shared canvas centred near x 100. SVG has no depth, so whatever comes
 * later in the string covers what came before, and the order of spots and layers matters
 * throughout. Variation comes from `seededRandom`, called with numbers derived from the seed.
 */
import { seededRandom } from './seededRandom.ts';

/**
 * The demo shop's product pictures are drawings: each kind of product has a shape, each product its colour.
 */
export type Shape =
  | 'diamond'
  | 'square'
  | 'disc'
  | 'ball'
  | 'syrup'
  | 'roll'
  | 'slab'
  | 'spiral'
  | 'halfmoon'
  | 'modak'
  | 'halwa'
  | 'sev'
  | 'mix'
  | 'chips'
  | 'nut'
  | 'cashew'
  | 'dates'
  | 'seeds'
  | 'box'
  | 'jar';

type Colour = [red: number, green: number, blue: number];

/**
 * Needs the full form, "#" and six hex digits: "#8fae5a" gives 143, 174, 90. A three-digit colour
 * would leave the last slice empty and yield NaN.
 */
const parseColour = (hex: string): Colour =>
  [1, 3, 5].map((at) => parseInt(hex.slice(at, at + 2), 16)) as Colour;

/** Mixes a colour with white (`part` above 0) or black (below 0). */
function shade(hex: string, part: number): string {
  // A `part` of 0 also picks black as the goal, but then the distance moved is 0 and the colour
  // stays as it was. Keep `part` between -1 and 1, or channels leave the range 0 to 255.
  const goal = part > 0 ? 255 : 0;
  // For "#8fae5a" and 0.5, 143 moves halfway to 255 and becomes 199, 174 becomes 215 and 90
  // becomes 173, which is "#c7d7ad".
  const mixed = parseColour(hex).map((value) => Math.round(value + (goal - value) * Math.abs(part)));
  // Without the padding, a channel below 16 would be written as one digit and the colour would be
  // too short.
  return `#${mixed.map((value) => value.toString(16).padStart(2, '0')).join('')}`;
}

/**
 * A position in canvas units with y growing downwards, a turn in degrees and a scale. `at` fills
 * in 0 and 1 for the last two.
 */
type Spot = { x: number; y: number; turn?: number; size?: number };

/**
 * Listed from back to front by y, because `each` draws in this order and the lower pieces must
 * overlap the upper ones.
 */
const HEAP: Spot[] = [
  { x: 100, y: 74, turn: 8 },
  { x: 68, y: 92, turn: -14 },
  { x: 133, y: 93, turn: 18 },
  { x: 100, y: 116, turn: -4 },
];

/** Places for many small pieces in a heap, sorted so that those in front are drawn last. */
const scattered = (count: number, seed: number, reach = 1): Spot[] =>
  Array.from({ length: count }, (_, nth) => {
    // Whole numbers tell pieces apart, and the fractions 0, 0.3 and 0.6 give one piece separate
    // draws for its angle, distance and turn.
    const angle = seededRandom(seed + nth) * Math.PI * 2;
    // The square root spreads pieces evenly over the area. A draw of 0.25 gives 0.5, so a quarter
    // of them fall within half the radius, which is a quarter of the surface. Without it they
    // would crowd the centre.
    const away = Math.sqrt(seededRandom(seed + nth + 0.3)) * reach;
    // The heap is wider than it is high, as if seen at a slant. With `reach` 1 and draws from 0 to
    // 1, x runs from 42 to 158 and y from 68 to 132.
    return {
      x: 100 + Math.cos(angle) * away * 58,
      y: 100 + Math.sin(angle) * away * 32,
      turn: Math.round(seededRandom(seed + nth + 0.6) * 360),
    };
  }).sort((one, other) => one.y - other.y);

/**
 * SVG applies the list from right to left: the drawing is scaled and turned about its own origin,
 * and only then moved to the spot.
 */
const at = ({ x, y, turn = 0, size = 1 }: Spot, drawing: string): string =>
  `<g transform="translate(${x.toFixed(1)} ${y.toFixed(1)}) rotate(${turn}) scale(${size})">${drawing}</g>`;

/** A flat piece with a visible edge, which is the same outline in a darker shade below it. */
const thick = (spot: Spot, outline: string, colour: string, top = '', height = 9): string =>
  at({ ...spot, y: spot.y + height }, `<path d="${outline}" fill="${shade(colour, -0.28)}"/>`) +
  at(
    spot,
    `<path d="${outline}" fill="${colour}" stroke="${shade(colour, 0.45)}" stroke-width="1.5"/>${top}`,
  );

const dot = (x: number, y: number, radius: number, fill: string): string =>
  `<circle cx="${x}" cy="${y}" r="${radius}" fill="${fill}"/>`;

/**
 * `nth` is the place in drawing order. For spots from `scattered` that means after sorting, so it
 * counts from the back of the heap to the front.
 */
const each = (spots: Spot[], draw: (spot: Spot, nth: number) => string): string => spots.map(draw).join('');

/**
 * Accents that keep their colour whatever the product's colour is.
 */
const GREEN = '#8fae5a';
const RED = '#c8503c';

/**
 * The layers run from the outside of the bowl to its dark opening, then the content, then the
 * front half of the rim. The rim must come last so that the content seems to sit inside.
 */
const BOWL = (content: string, rim: string): string =>
  `<path d="M34 92q4 62 66 62t66-62z" fill="${rim}"/><path d="M34 92q4 62 66 62 20 0 34-7-60-4-76-55z" fill="${shade(rim, 0.3)}"/>` +
  `<ellipse cx="100" cy="92" rx="66" ry="25" fill="${shade(rim, -0.25)}"/>${content}` +
  `<path d="M34 92a66 25 0 0 0 132 0" fill="none" stroke="${shade(rim, 0.45)}" stroke-width="3"/>`;

/** Small pieces heaped in a bowl; `piece` draws each of them. */
const heapedBowl = (colour: string, rim: string, spots: Spot[], piece: (nth: number) => string): string =>
  BOWL(
    `<ellipse cx="100" cy="84" rx="56" ry="26" fill="${shade(colour, -0.2)}"/>` +
      each(spots, (spot, nth) => at({ ...spot, y: spot.y - 18 }, piece(nth))),
    rim,
  );

/**
 * The turn is dropped so that the highlight stays at the upper left and the shadow below. Speckles
 * use `seed` to `seed + 6`, plus halves, so callers step the seed by 9 to give neighbouring balls
 * different speckles.
 */
const ball = (spot: Spot, colour: string, radius: number, seed: number): string =>
  at(
    { ...spot, turn: 0 },
    dot(0, 3, radius, shade(colour, -0.25)) +
      dot(0, 0, radius, colour) +
      `<ellipse cx="${-radius * 0.3}" cy="${-radius * 0.38}" rx="${radius * 0.42}" ry="${radius * 0.28}" fill="${shade(colour, 0.5)}" opacity=".55"/>` +
      Array.from({ length: 7 }, (_, nth) =>
        dot(
          Math.round((seededRandom(seed + nth) - 0.5) * radius * 1.4),
          Math.round((seededRandom(seed + nth + 0.5) - 0.3) * radius),
          1.6,
          shade(colour, nth % 2 ? -0.22 : 0.5),
        ),
      ).join(''),
  );

/**
 * The type requires an entry for every shape. Entries return fragments in canvas coordinates,
 * without an `svg` element, and those that take no seed draw the same pieces for each product,
 * apart from the colour.
 */
const DRAW: Record<Shape, (colour: string, seed: number) => string> = {
  diamond: (colour) =>
    each(HEAP, (spot) =>
      thick(
        spot,
        'M0-27L34 0 0 27-34 0z',
        colour,
        `<path d="M-17-6L4-21M-8 8L18-11" stroke="#fff" stroke-width="2.5" opacity=".7"/>`,
      ),
    ),
  // Each piece takes four seeds of its own: piece 1 uses `seed + 4` to `seed + 7`. Offsets of up
  // to 18 across and 11 down keep the specks inside the outline.
  square: (colour, seed) =>
    each(HEAP, (spot, nth) =>
      thick(
        spot,
        'M-23-17h46q4 0 4 4v26q0 4-4 4h-46q-4 0-4-4v-26q0-4 4-4z',
        colour,
        [0, 1, 2, 3]
          .map((bit) =>
            dot(
              Math.round((seededRandom(seed + nth * 4 + bit) - 0.5) * 36),
              Math.round((seededRandom(seed + nth * 4 + bit + 0.5) - 0.5) * 22),
              2.4,
              bit % 2 ? GREEN : shade(colour, -0.3),
            ),
          )
          .join(''),
        12,
      ),
    ),
  // A round piece seen at a slant is a level ellipse, so the turn from `HEAP` is cancelled;
  // otherwise the discs would look tipped over.
  disc: (colour) =>
    each(HEAP, (spot) =>
      thick(
        { ...spot, turn: 0 },
        'M-29 0a29 21 0 1 0 58 0a29 21 0 1 0-58 0z',
        colour,
        `<ellipse rx="15" ry="9" fill="${shade(colour, -0.14)}"/><ellipse rx="7" ry="3.4" fill="${GREEN}" transform="rotate(-20)"/>`,
      ),
    ),
  // The third ball is drawn after the two at y 90 although it is higher, so it rests on top of
  // them. The last one lies in front of all.
  ball: (colour, seed) =>
    each(
      [
        { x: 72, y: 90 },
        { x: 128, y: 90 },
        { x: 100, y: 66 },
        { x: 100, y: 112 },
      ],
      (spot, nth) => ball(spot, colour, 27, seed + nth * 9),
    ),
  syrup: (colour, seed) =>
    BOWL(
      `<ellipse cx="100" cy="95" rx="58" ry="20" fill="${shade(colour, 0.35)}" opacity=".8"/>` +
        each(
          [
            { x: 70, y: 88 },
            { x: 130, y: 88 },
            { x: 100, y: 80 },
            { x: 100, y: 98 },
          ],
          (spot, nth) => ball(spot, colour, 19, seed + nth * 9),
        ),
      '#d8b56a',
    ),
  // One shared turn replaces those of `HEAP`, so the rolls lie parallel. The darker copy sits 6
  // units lower and forms the underside.
  roll: (colour) =>
    each(HEAP, (spot) =>
      at(
        { ...spot, turn: -24 },
        `<rect x="-34" y="-8" width="68" height="27" rx="13" fill="${shade(colour, -0.25)}"/>` +
          `<rect x="-34" y="-14" width="68" height="27" rx="13" fill="${colour}"/>` +
          `<ellipse cx="24" cy="-.5" rx="9" ry="12" fill="${shade(colour, 0.35)}"/><ellipse cx="24" cy="-.5" rx="4.5" ry="6.5" fill="${GREEN}"/>` +
          `<path d="M-24-9h36" stroke="#fff" stroke-width="3" stroke-linecap="round" opacity=".5"/>`,
      ),
    ),
  // The seed step of 14 matches the number of flecks per slab. Every third fleck is dark, which
  // makes 5 dark and 9 light, and their offsets keep them within the slab's edges.
  slab: (colour, seed) =>
    each(HEAP, (spot, nth) =>
      thick(
        spot,
        'M-33-17h66v34h-66z',
        colour,
        Array.from(
          { length: 14 },
          (_, bit) =>
            `<ellipse cx="${Math.round((seededRandom(seed + nth * 14 + bit) - 0.5) * 56)}" cy="${Math.round((seededRandom(seed + nth * 14 + bit + 0.5) - 0.5) * 26)}" rx="4.2" ry="3" fill="${shade(colour, bit % 3 ? 0.5 : -0.25)}"/>`,
        ).join(''),
        6,
      ),
    ),
  spiral: (colour) =>
    each(
      [
        { x: 74, y: 82, size: 0.95 },
        { x: 128, y: 88, turn: 70, size: 0.95 },
        { x: 98, y: 116, turn: 160, size: 0.95 },
      ],
      (spot) => {
        const coil =
          'M2 0a5 5 0 0 1-9 3 11 11 0 0 1 18-11 17 17 0 0 1-8 29 23 23 0 0 1-24-33 28 28 0 0 1 44-4';
        // The same coil is stroked three times, from wide to narrow. The 9.5 stroke shows 1.25
        // units on either side of the 7 stroke, as a dark border, and the thin one is the shine.
        // In reverse order the wide stroke would hide the others.
        const line = (stroke: string, width: number): string =>
          `<path d="${coil}" fill="none" stroke="${stroke}" stroke-width="${width}" stroke-linecap="round"/>`;
        return at(spot, line(shade(colour, -0.3), 9.5) + line(colour, 7) + line(shade(colour, 0.5), 2));
      },
    ),
  halfmoon: (colour) =>
    each(HEAP, (spot) =>
      thick(
        spot,
        'M-33 8q4-30 33-30t33 30q-3 6-9 5-24-4-48 0-6 1-9-5z',
        colour,
        `<path d="M-28 6l3-7 4 5 3-10 5 7 4-11 5 8 4-11 5 11 5-8 4 11 5-7 3 10 4-5 3 7" fill="none" stroke="${shade(colour, -0.3)}" stroke-width="2"/>`,
        7,
      ),
    ),
  // Kept upright, since the tip has to point up and the folds run down from it.
  modak: (colour) =>
    each(HEAP, (spot) =>
      at(
        { ...spot, turn: 0 },
        `<path d="M0-34q7 16 22 26 11 9 6 20-6 12-28 12t-28-12q-5-11 6-20Q-7-18 0-34z" fill="${colour}"/>` +
          `<path d="M0-32v56M0-32q-12 20-12 54M0-32q12 20 12 54M0-30q-22 22-23 42M0-30q22 22 23 42" fill="none" stroke="${shade(colour, -0.24)}" stroke-width="1.8"/>`,
      ),
    ),
  // A `reach` of 0.62 and the lift of 18 keep the toppings on the mound, which is drawn before
  // them.
  halwa: (colour, seed) =>
    BOWL(
      `<path d="M42 92q16-44 58-44t58 44q-20 17-58 17t-58-17z" fill="${colour}"/><path d="M60 78q14-22 40-22" fill="none" stroke="${shade(colour, 0.45)}" stroke-width="6" stroke-linecap="round"/>` +
        each(scattered(12, seed, 0.62), (spot, nth) =>
          at({ ...spot, y: spot.y - 18 }, `<ellipse rx="6" ry="3" fill="${nth % 2 ? GREEN : '#f3e3c3'}"/>`),
        ),
      '#b9773f',
    ),
  sev: (colour, seed) =>
    heapedBowl(
      colour,
      '#5d7f8c',
      scattered(46, seed, 0.86),
      (nth) =>
        `<path d="M-13 2q7-9 13-1t13-3" fill="none" stroke="${shade(colour, [0, 0.3, -0.14][nth % 3]!)}" stroke-width="3.4" stroke-linecap="round"/>`,
    ),
  // Five kinds take turns from back to front, so each appears at every depth. Of 54 pieces the
  // first four kinds get 11 and the last gets 10. Only the first two follow the product's colour.
  mix: (colour, seed) =>
    heapedBowl(
      colour,
      '#7a6a9b',
      scattered(54, seed, 0.88),
      (nth) =>
        [
          `<ellipse rx="8" ry="5" fill="${colour}"/>`,
          `<path d="M-11 0q6-7 11 0t11-1" fill="none" stroke="${shade(colour, 0.4)}" stroke-width="3" stroke-linecap="round"/>`,
          dot(0, 0, 4, GREEN),
          `<ellipse rx="6.5" ry="4.5" fill="${RED}"/>`,
          `<path d="M-7 3q7-11 14 0z" fill="#f4dca6"/>`,
        ][nth % 5]!,
    ),
  // The scale applies to both layers of `thick`, but the edge height of 4 is added to the spot
  // before scaling and stays 4.
  chips: (colour, seed) =>
    each(scattered(15, seed, 0.95), (spot) =>
      thick(
        { ...spot, size: 0.85 },
        'M-25 0q2-19 25-19t25 19q-4 17-25 15t-25-15z',
        colour,
        `<path d="M-14-2q14-10 28-1" fill="none" stroke="${shade(colour, -0.2)}" stroke-width="2"/>${dot(-6, 6, 1.6, RED)}${dot(9, 5, 1.4, GREEN)}`,
        4,
      ),
    ),
  // The dark copy lies within the same group as the piece, so it turns along with it. With `thick`
  // the edge always points down the canvas instead.
  nut: (colour, seed) =>
    each(scattered(24, seed), (spot) =>
      at(
        spot,
        `<path d="M-18 2Q-12-13 6-11 17-8 20 1 12 13-4 12-15 10-18 2z" fill="${shade(colour, -0.28)}"/>` +
          `<path d="M-18 0Q-12-14 6-12 17-9 20 0 12 11-4 10-15 8-18 0z" fill="${colour}"/><path d="M-12 0q14-6 26-1M-10 4q12-2 20 0" fill="none" stroke="${shade(colour, -0.25)}" stroke-width="1.4"/>`,
      ),
    ),
  // The outline is drawn twice: first dark, then in the product's colour and 2.5 units higher,
  // which leaves a dark edge showing.
  cashew: (colour, seed) =>
    each(scattered(20, seed), (spot) =>
      at(
        spot,
        ['', 'translate(0 -2.5)']
          .map(
            (lift, nth) =>
              `<path transform="${lift}" d="M-17-7q-5 15 10 19 17 4 24-10 2-6-4-6-4 0-8 4-7 5-12-1-2-8-6-8-3 0-4 2z" fill="${shade(colour, nth ? 0 : -0.28)}"/>`,
          )
          .join(''),
      ),
    ),
  dates: (colour, seed) =>
    each(scattered(16, seed, 0.9), (spot) =>
      at(
        spot,
        `<ellipse cy="3" rx="22" ry="12" fill="${shade(colour, -0.4)}"/><ellipse rx="22" ry="12" fill="${colour}"/>` +
          `<path d="M-14-5q14-5 26 1M-13 3q12 5 25 0" fill="none" stroke="${shade(colour, 0.4)}" stroke-width="2" stroke-linecap="round" opacity=".7"/>`,
      ),
    ),
  seeds: (colour, seed) =>
    heapedBowl(
      colour,
      '#c98d5b',
      scattered(90, seed, 0.9),
      (nth) => `<ellipse rx="5.4" ry="3" fill="${shade(colour, [0, 0.28, -0.15][nth % 3]!)}"/>`,
    ),
  // The seed decides only the ribbon, whose colour is shared by the band, the bow and the two
  // ornaments: a draw of 0.3 gives the first colour, 0.7 the second.
  box: (colour, seed) => {
    const ribbon = seededRandom(seed) < 0.5 ? '#f2cf7a' : '#fff3da';
    return (
      `<path d="M42 82h116v62q0 6-6 6H48q-6 0-6-6z" fill="${colour}"/><path d="M42 82h116v12H42z" fill="${shade(colour, -0.25)}"/>` +
      `<rect x="34" y="62" width="132" height="26" rx="5" fill="${shade(colour, 0.16)}"/><path d="M90 62h20v88H90z" fill="${ribbon}"/>` +
      `<path d="M100 60q-34-32-40-12-3 14 40 12zM100 60q34-32 40-12 3 14-40 12z" fill="${ribbon}" stroke="${shade(ribbon, -0.2)}" stroke-width="2"/>${dot(100, 58, 7, shade(ribbon, -0.1))}` +
      [66, 134]
        .map(
          (x) =>
            `<path d="M${x} 106l9 14-9 14-9-14z" fill="none" stroke="${ribbon}" stroke-width="2.5"/>${dot(x, 120, 2.5, ribbon)}`,
        )
        .join('')
    );
  },
  // The flat heap is squeezed to fit the glass: x from 42 to 158 becomes about 72 to 128, and y
  // from 68 to 132 becomes about 82 to 142. The outline, lid and shine follow the pieces so that
  // they appear behind the glass.
  jar: (colour, seed) =>
    `<rect x="62" y="58" width="76" height="94" rx="14" fill="#fff" opacity=".65"/><rect x="67" y="76" width="66" height="71" rx="10" fill="${shade(colour, -0.12)}"/>` +
    each(scattered(34, seed, 1), (spot) =>
      at(
        { ...spot, x: 100 + (spot.x - 100) * 0.48, y: 112 + (spot.y - 100) * 0.95 },
        `<ellipse rx="7" ry="4.6" fill="${shade(colour, 0.2)}"/>`,
      ),
    ) +
    `<rect x="62" y="58" width="76" height="94" rx="14" fill="none" stroke="#fff" stroke-width="3"/><rect x="60" y="42" width="80" height="20" rx="5" fill="#b98a3c"/><path d="M74 84v46" stroke="#fff" stroke-width="5" stroke-linecap="round" opacity=".7"/>`,
};

/** Bowls, boxes and jars stand on the table; everything else lies on a plate. */
const STANDING: ReadonlySet<Shape> = new Set(['syrup', 'halwa', 'sev', 'mix', 'seeds', 'box', 'jar']);

const GROUNDS = ['#fbead7', '#e9f0e4', '#f8e4e4', '#e6eef4', '#f2e9f3', '#f7f0d9'];

/** Draws a picture as SVG. There is room at the sides, so that square and wide frames can crop it. */
export function drawProductSvg(shape: Shape, colour: string, seed: number): string {
  // Seed 8 gives index 2. The seed must be a whole number of 0 or more: -1 would find no ground,
  // and `shade` would then fail on undefined.
  const ground = GROUNDS[seed % GROUNDS.length]!;
  // The shadow of a standing piece lies at y 153, near the bottom of bowls, boxes and jars. A
  // plate gets its shadow from a darker ellipse 6 units lower.
  const table = STANDING.has(shape)
    ? `<ellipse cx="100" cy="153" rx="62" ry="9" fill="${shade(ground, -0.16)}"/>`
    : `<ellipse cx="100" cy="112" rx="88" ry="54" fill="${shade(ground, -0.14)}"/><ellipse cx="100" cy="106" rx="88" ry="54" fill="#fff"/><ellipse cx="100" cy="106" rx="74" ry="43" fill="none" stroke="${shade(ground, -0.08)}" stroke-width="2"/>`;
  // Size and view box are both 3 to 2, so nothing is stretched. The middle square spans x 10 to
  // 190 and still holds the whole plate, from 12 to 188. The ground reaches past the view box on
  // all sides, leaving no gap at the edges.
  return `<svg xmlns="http://www.w3.org/2000/svg" width="360" height="240" viewBox="-35 12 270 180"><path d="M-40 0h280v200H-40z" fill="${ground}"/>${table}${DRAW[shape](colour, seed)}</svg>`;
}
