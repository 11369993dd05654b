import { Logo, MARKS, Mark, Menu } from '#packages/ui'
import type { ThemePanel } from '../../../engine/types.ts'

/** Whether a model or a coding helper changes the theme. */
export function Worker(props: { panel: ThemePanel; onPick(by: object): void }) {
  const { who, model, helpers } = props.panel
  const pick = (by: object) => () => props.onPick(by)
  const name = who.helper ? (who.name ?? who.helper) : 'A model'
  return (
    <Menu
      label={`By: ${name}`}
      items={[
        {
          label: 'A model',
          line: who.helper ? 'Answers at once.' : [who.name, who.price].filter(Boolean).join(' · '),
          on: !who.helper,
          onClick: pick({ model }),
        },
        ...helpers.map(({ id, name: helper, plan, ready, why }) => ({
          label: helper,
          line: `On your ${plan} plan.`,
          mark: <Logo id={id} />,
          on: who.helper === id,
          off: ready ? undefined : why,
          onClick: pick({ helper: id }),
        })),
      ]}
    >
      {name} <Mark mark={MARKS.DOWN} size={10} />
    </Menu>
  )
}
