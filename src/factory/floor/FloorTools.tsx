import { StyleSheet } from 'react-native';
import { ScrollRow } from '../../foundation/kit/ScrollRow';
import { SoftButton } from '../../foundation/kit/SoftButton';
import { colors, SCREEN_X } from '../../foundation/look/tokens';
import { haptics } from '../../platform/haptics';

/** The buttons at the top of the page, in this order. */
const TOOLS = {
  plan: { icon: 'plus', text: 'Batch banao', color: colors.white, background: colors.primary },
  recipes: { icon: 'book-open', text: 'Recipes' },
  stock: { icon: 'package', text: 'Stock' },
  scan: { icon: 'maximize', text: 'Slip scan' },
  short: { icon: 'alert-triangle', text: 'Material kam hai' },
  count: { icon: 'clipboard', text: 'Stock ginti' },
} as const;

export type FactoryTool = keyof typeof TOOLS;

type Props = { mayPlan: boolean; onOpen: (tool: FactoryTool) => void };

export const FloorTools = ({ mayPlan, onOpen }: Props) => (
  <ScrollRow style={styles.bar} contentContainerStyle={styles.tools}>
    {(Object.keys(TOOLS) as FactoryTool[])
      .filter((tool) => tool !== 'plan' || mayPlan)
      .map((tool) => (
        <SoftButton
          key={tool}
          {...TOOLS[tool]}
          style={styles.tool}
          onPress={() => {
            haptics.light();
            onOpen(tool);
          }}
        />
      ))}
  </ScrollRow>
);

const styles = StyleSheet.create({
  bar: { flexGrow: 0, backgroundColor: colors.surface },
  tools: { gap: 8, paddingHorizontal: SCREEN_X, paddingVertical: 10 },
  tool: { height: 46, borderRadius: 23 },
});
