import { roundTo } from '../../foundation/texts/numbers';
import { type BookingShortage, leftToMake } from './bookings';
import { withEstimate } from '../batch/batchTimes';
import type { MakeRecipe } from '../recipeBook/makeCatalog';
import type { Lane, ProductionPlan } from './plans';
import { newEntry, type PlanEntry, scaleByOutput, toPlanBatches } from './planScaling';
import { dueTimeAndPriority, type ReadyBy } from './readyBy';

/** The recipes of a plan, in the order in which they were added. */
export type Plan = readonly PlanEntry[];

/** Where, when and by whom a plan is made. */
export type PlanOptions = {
  lane: Lane;
  readyBy: ReadyBy;
  /** Empty means everybody. */
  staffIds: number[];
  cookMins: number;
};

export const findPlanEntry = (plan: Plan, { id }: Pick<MakeRecipe, 'id'>): PlanEntry | undefined =>
  plan.find(({ recipe }) => recipe.id === id);

/** Adds an entry to the plan. If the recipe is already in it, its entry is replaced in the same place. */
export const withEntry = (plan: Plan, entry: PlanEntry): Plan =>
  findPlanEntry(plan, entry.recipe)
    ? plan.map((one) => (one.recipe.id === entry.recipe.id ? entry : one))
    : [...plan, entry];

export const withoutRecipe = (plan: Plan, { id }: Pick<MakeRecipe, 'id'>): Plan =>
  plan.filter(({ recipe }) => recipe.id !== id);

/** A recipe and the quantity that the bookings still need, beyond what is being made or planned. */
export type BookingNeed = { recipe: MakeRecipe; qty: number };

export const bookingNeeds = (
  shortages: readonly BookingShortage[],
  recipes: readonly MakeRecipe[],
  plan: Plan = [],
): BookingNeed[] =>
  shortages.flatMap((shortage) => {
    const recipe = recipes.find((one) => one.quality_id === Number(shortage.quality_id));
    if (!recipe) return [];
    const { making_kg, share } = shortage;
    const planned = (findPlanEntry(plan, recipe)?.output ?? 0) * share;
    const missing = leftToMake({ ...shortage, making_kg: making_kg + planned }) / share;
    // Rounded up to the next 100 g. `roundTo` comes first, because 1.1 * 10 is slightly more than 11 in floating
    // point.
    const qty = Math.ceil(roundTo(missing * 10, 6)) / 10;
    return qty > 0 ? { recipe, qty } : [];
  });

/** Adds what the bookings need to the quantities that are already in the plan. */
export const withNeeds = (plan: Plan, needs: readonly BookingNeed[]): Plan =>
  needs.reduce((result, { recipe, qty }) => {
    const planned = findPlanEntry(result, recipe);
    return withEntry(result, scaleByOutput(planned ?? newEntry(recipe), (planned?.output ?? 0) + qty));
  }, plan);

/** Converts a plan into the request to the back office. */
export function toProductionPlan(
  plan: Plan,
  { lane, readyBy, staffIds, cookMins }: PlanOptions,
): ProductionPlan {
  const { ready_by, priority } = dueTimeAndPriority(readyBy);
  const isFactory = lane === 'factory';
  return {
    lane,
    priority,
    staff_id: null,
    staff_ids: isFactory ? staffIds : [],
    ...(isFactory && { ready_by }),
    cook_mins: cookMins,
    notes: withEstimate('', cookMins),
    batches: toPlanBatches(plan),
  };
}
