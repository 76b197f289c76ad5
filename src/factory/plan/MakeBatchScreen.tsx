/** A recipe that somebody chose to make, and how many runs of it. */
export type RecipeToMake = { recipeId: number; runs: number };

type Props = {
  visible: boolean;
  /** Opens this recipe's quantities first. Another choice is another object. */
  start?: RecipeToMake | null;
  onClose: () => void;
  /** A plan was made: the batches have changed. */
  onCreated: () => void;
  /** For those who may send material: a plan lacks some. Its number may be empty. */
  onSendMaterial?: (planNo: string) => void;
};

/** Puts a production plan together. It stays in its place while the page is there: a plan half built waits in it. */
export const MakeBatchScreen: (props: Props) => null = () => null;
