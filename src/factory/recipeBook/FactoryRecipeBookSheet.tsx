import type { RecipeToMake } from '../plan/MakeBatchScreen';

type Props = {
  visible: boolean;
  onClose: () => void;
  /** For those who may make batches; called after `onClose`. */
  onSelectRecipeToMake?: (choice: RecipeToMake) => void;
};

/** The kitchen's recipes, with what each takes for one run or several. */
export const FactoryRecipeBookSheet: (props: Props) => null = () => null;
