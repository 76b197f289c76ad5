export type LabelRoll = {
  key: 'sticker' | 'ingredients' | 'full';
  name: string;
  /** In millimetres, as staff write it. */
  size: string;
  w: number;
  h: number;
  hint: string;
};

/** The label rolls that the shop's printers can use. */
export const LABEL_ROLLS: readonly LabelRoll[] = [
  {
    key: 'sticker',
    name: 'Pack Sticker',
    size: '50×25',
    w: 50,
    h: 25,
    hint: 'name · pack · MRP · dates · QR',
  },
  {
    key: 'ingredients',
    name: 'Ingredients',
    size: '100×50',
    w: 100,
    h: 50,
    hint: '+ ingredients · allergens · FSSAI',
  },
  {
    key: 'full',
    name: 'Full Label',
    size: '100×150',
    w: 100,
    h: 150,
    hint: '+ nutrition table · packer address',
  },
];
