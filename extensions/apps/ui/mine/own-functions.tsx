import { Label, Pill } from '#packages/ui'
import type { MineFunction, MineView } from '../../engine/types/mine.ts'

/** What others can have it do, and what the last save changed in that. */
export function OwnFunctions({ own: { functions, gone } }: { own: MineView }) {
  if (functions.length + gone.length === 0) return
  return (
    <section>
      <Label aside={functions.length}>What it can do</Label>
      <ul className="apps-functions">
        {functions.map((fn) => (
          <li key={fn.name} title={fn.name}>
            <span>
              {fn.says}
              <small>{effectWords(fn)}</small>
            </span>
            {fn.changed && <Pill>Changed</Pill>}
          </li>
        ))}
        {gone.map((name) => (
          <li key={name}>
            <s>{name}</s>
            <Pill>Taken out</Pill>
          </li>
        ))}
      </ul>
    </section>
  )
}

function effectWords({ effect, asks, tier }: MineFunction) {
  const words = [effect.join(', '), asks && 'asks first', tier === 'tool' && 'for its agent alone']
  return words.filter(Boolean).join(' · ')
}
