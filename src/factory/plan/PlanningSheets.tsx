import { type ComponentProps, useState } from 'react';
import { checkPermission } from '../../foundation/session/permissions';
import { useUser } from '../../foundation/session/useUser';
import type { FactorySheets } from '../FactorySheets';
import { FactoryRecipeBookSheet } from '../recipeBook/FactoryRecipeBookSheet';
import { FactoryCountSheet } from '../stock/FactoryCountSheet';
import { FactoryStockSheet } from '../stock/FactoryStockSheet';
import { SendMaterialSheet } from '../stock/SendMaterialSheet';
import { MakeBatchScreen, type RecipeToMake } from './MakeBatchScreen';

type Props = Pick<ComponentProps<typeof FactorySheets>, 'opened' | 'onOpen' | 'reload'>;

/**
 * The sheets for plans, recipes, stock and counts. They stay mounted while they are closed, so that an unfinished
 * plan is kept.
 */
export function PlanningSheets({ opened, onOpen, reload }: Props) {
  const user = useUser();
  const hasRight = (key: string): boolean => !!user && checkPermission(user.permissions, user.role, key);
  const [toMake, setToMake] = useState<RecipeToMake | null>(null);
  const isOpen = (sheet: string): boolean => opened?.sheet === sheet;
  const close = (): void => onOpen(null);
  const maySend = hasRight('send_material');

  return (
    <>
      <MakeBatchScreen
        visible={isOpen('plan')}
        start={toMake}
        onClose={close}
        onCreated={reload}
        onSendMaterial={maySend ? (planNo) => onOpen({ sheet: 'send', planNo }) : undefined}
      />
      <SendMaterialSheet
        visible={isOpen('send')}
        planNo={(opened && 'planNo' in opened && opened.planNo) || ''}
        onClose={() => {
          close();
          void reload();
        }}
      />
      <FactoryRecipeBookSheet
        visible={isOpen('recipes')}
        onClose={close}
        onSelectRecipeToMake={
          hasRight('make_batch')
            ? (choice) => {
                setToMake(choice);
                onOpen({ sheet: 'plan' });
              }
            : undefined
        }
      />
      <FactoryStockSheet
        visible={isOpen('stock')}
        canMove={maySend}
        onClose={close}
        onTally={() => onOpen({ sheet: 'count' })}
        onMoved={reload}
      />
      <FactoryCountSheet visible={isOpen('count')} onClose={close} onSaved={reload} />
    </>
  );
}
