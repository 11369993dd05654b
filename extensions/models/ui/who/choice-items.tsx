import type { By } from '#packages/contracts'
import { upperFirst } from '#packages/contracts'
import { Logo, type MenuItem } from '#packages/ui'
import type { WorkChoice, WorkRow } from '../../engine/types.ts'

const GROUPS: Readonly<Record<WorkChoice['group'], string>> = {
  plan: 'On your plan',
  paid: 'Paid by use',
  free: 'Free',
}

/** All who could do a kind of work, and the way back to who does it by itself. */
export function choiceItems(row: WorkRow, pick: (by?: By) => void): MenuItem[] {
  const { yours, shipped, choices } = row
  return [
    { label: 'The usual', line: upperFirst(shipped), on: !yours, onClick: () => pick() },
    ...choices.map((choice) => {
      const { by, name, logo, group, off, on = false } = choice
      return {
        label: name,
        line: choiceLine(choice),
        mark: <Logo id={logo} />,
        group: GROUPS[group],
        off,
        on,
        onClick: () => pick(by),
      }
    }),
  ]
}

function choiceLine({ detail, price, usual, default: shipped }: WorkChoice) {
  const usually = (usual || shipped) && 'usual'
  return [detail, price, usually].filter(Boolean).join(' · ')
}
