import { num } from '../foundation/texts/numbers';
import { normalizeBarcode } from '../foundation/texts/typedInput';
import { textOf } from '../foundation/texts/text';
import { EMPTY_PRODUCT_INFO, type ProductInfo } from './productInfo';
import { type GalleryItem, type PackTemplate, parsePackTemplate } from './productRecords';

type Flag = boolean | number;
/** A number, or the text of a number field, which may be empty. */
type Entered = number | string | null;

type DraftGrade = {
  /** 0 for a new one. */
  id?: number;
  name: string;
  price: Entered;
  /** Opening stock of a new grade. Empty for an existing grade, whose stock stays as it is. */
  stock?: Entered;
  cost?: Entered;
  location_id?: number;
};

/** A product as entered in a form. */
export type ProductDraft = {
  /** 0 for a new one. */
  id?: number;
  name: string;
  category_id?: number;
  barcode?: string | null;
  hsn_code?: string;
  gst_percent?: Entered;
  unit?: string;
  unit_grams?: Entered;
  product_type?: string;
  status?: Flag;
  web_visible?: Flag;
  image?: string;
  qualities: DraftGrade[];
  templates: PackTemplate[];
  gallery: GalleryItem[];
  info?: ProductInfo;
  suppliers?: unknown[];
  force?: Flag;
};

/** A draft with every field of the product form. The back office would clear a field that is missing. */
export type CompleteProductDraft = ProductDraft & Required<Omit<ProductDraft, 'suppliers' | 'force'>>;

const flag = (value: Flag | undefined): 0 | 1 => (value ? 1 : 0);

/** The entered number, or an empty string when nothing was entered. */
const numberOrEmpty = (value: Entered | undefined): number | '' => ((value ?? '') === '' ? '' : num(value));

/** Request body for the back office's check before saving. */
export const productCheckBody = (draft: ProductDraft) => ({
  id: draft.id ?? 0,
  name: draft.name.trim(),
  category_id: num(draft.category_id),
  hsn_code: textOf(draft.hsn_code).trim(),
  gst_percent: num(draft.gst_percent),
  unit: draft.unit || 'Kg',
  unit_grams: draft.unit_grams ?? '',
  image: draft.image ?? '',
  web_visible: flag(draft.web_visible),
  product_type: draft.product_type || 'sale',
  qualities_json: JSON.stringify(
    draft.qualities.map(({ name, price }) => ({ name: name.trim(), price_per_kg: num(price) })),
  ),
});

const infoBodyOf = ({ nutrition, benefits, nutrient_tags, keywords, is_veg, ...texts }: ProductInfo) => ({
  ...texts,
  ...nutrition,
  benefits_json: JSON.stringify(benefits.filter((benefit) => benefit.trim())),
  nutrient_tags_json: JSON.stringify(nutrient_tags),
  keywords_json: JSON.stringify(keywords),
  is_veg: Number(is_veg),
});

export type GradeSaveBody = ReturnType<typeof gradeBodyOf>;
const gradeBodyOf = ({ id, name, price, stock, cost, location_id }: DraftGrade) => ({
  id: id ?? 0,
  name: name.trim(),
  price: num(price),
  stock: numberOrEmpty(stock),
  cost: numberOrEmpty(cost),
  location_id: num(location_id) || 1,
});

/**
 * Request body for saving a product. It has to be complete, because the back office clears every field that
 * is missing.
 */
export const productSaveBody = (draft: ProductDraft) => ({
  ...productCheckBody(draft),
  status: flag(draft.status),
  barcode: normalizeBarcode(textOf(draft.barcode)),
  qualities_json: JSON.stringify(draft.qualities.map(gradeBodyOf)),
  templates_json: JSON.stringify(draft.templates.map((pack) => parsePackTemplate(pack))),
  images_json: JSON.stringify(
    draft.gallery.map(({ url, quality_id, quality_name }) => ({
      url,
      quality_id: num(quality_id),
      quality_name,
    })),
  ),
  suppliers_json: JSON.stringify(draft.suppliers ?? []),
  force: flag(draft.force),
  ...infoBodyOf({ ...EMPTY_PRODUCT_INFO, ...draft.info }),
});

export type ProductSaveBody = ReturnType<typeof productSaveBody>;
