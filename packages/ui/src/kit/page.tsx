import { PARTS } from '#packages/parts/src/samples/index.ts'
import { Label } from './label.tsx'
import { FIELDS } from './samples/fields.tsx'
import { LISTS } from './samples/lists.tsx'
import { MARKS_SHOWN } from './samples/marks.tsx'
import { OVER } from './samples/over.tsx'
import { PRESSES } from './samples/presses.tsx'
import { STATES } from './samples/states.tsx'
import { WORDS } from './samples/words.tsx'

const SAMPLES = {
  ...PRESSES,
  ...FIELDS,
  ...LISTS,
  ...STATES,
  ...OVER,
  ...WORDS,
  ...MARKS_SHOWN,
  ...PARTS,
}

/** Every piece in every state, in both looks side by side, to be looked at: `#/kit`. */
export default function KitPage() {
  return (
    <div className="k-page">
      {['light', 'dark'].map((look) => (
        <div key={look} style={{ colorScheme: look }}>
          {Object.entries(SAMPLES).map(([name, Sample]) => (
            <section key={name} aria-label={name}>
              <Label>{name}</Label>
              <Sample />
            </section>
          ))}
        </div>
      ))}
    </div>
  )
}
