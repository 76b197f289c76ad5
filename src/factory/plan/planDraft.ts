import { roundTo } from '../../foundation/texts/numbers';
import { type BookingShortage, leftToMake } from './bookings';
import { withEstimate } from '../batch/batchTimes';
import type { MakeRecipe } from '../recipeBook/makeCatalog';
import type { Lane, ProductionPlan } from './plans';
import { newEntry, type PlanEntry, scaleByOutput, toPlanBatches } from './planScaling';
import { dueAt, type ReadyBy } from './readyBy';

/** The recipes of a plan, in the order in which they came in. */
export type Plan = readonly PlanEntry[];

/** How a plan is made. */
export type PlanOptions = {
  lane: Lane;
  readyBy: ReadyBy;
  /** None means everybody. */
  staffIds: number[];
  cookMins: number;
};

export const entryOf = (plan: Plan, { id }: Pick<MakeRecipe, 'id'>): PlanEntry | undefined =>
  plan.find(({ recipe }) => recipe.id === id);

/** A recipe that is in the plan keeps its place. */
export const withEntry = (plan: Plan, entry: PlanEntry): Plan =>
  entryOf(plan, entry.recipe)
    ? plan.map((one) => (one.recipe.id === entry.recipe.id ? entry : one))
    : [...plan, entry];

export const withoutRecipe = (plan: Plan, { id }: Pick<MakeRecipe, 'id'>): Plan =>
  plan.filter(({ recipe }) => recipe.id !== id);

/** What the bookings lack and nobody makes or plans yet, with the recipe that makes it. */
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
    const planned = (entryOf(plan, recipe)?.output ?? 0) * share;
    const missing = leftToMake({ ...shortage, making_kg: making_kg + planned }) / share;
    // Up to the next 100 g. Without the rounding 1.1 × 10 would be a little more than 11.
    const qty = Math.ceil(roundTo(missing * 10, 6)) / 10;
    return qty > 0 ? { recipe, qty } : [];
  });

/** Makes what the bookings need, on top of what is in the plan already. */
export const withNeeds = (plan: Plan, needs: readonly BookingNeed[]): Plan =>
  needs.reduce((so, { recipe, qty }) => {
    const planned = entryOf(so, recipe);
    return withEntry(so, scaleByOutput(planned ?? newEntry(recipe), (planned?.output ?? 0) + qty));
  }, plan);

/** What the back office is sent. */
export function toProductionPlan(
  plan: Plan,
  { lane, readyBy, staffIds, cookMins }: PlanOptions,
): ProductionPlan {
  const { ready_by, priority } = dueAt(readyBy);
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
