import { useState } from 'react'
import { count } from '#packages/contracts'
import { Failed, Label, Loaded, Search, Toggle, usePress, useRead, useRested } from '#packages/ui'
import { changesDesign } from '../views.ts'
import { AddFiles, type PickedFile } from './add-files.tsx'
import { Icon } from './icon.tsx'
import type { SystemProps } from './pages.ts'

const OWN = 'yours'

/** The icon sets that the design draws with, and its own. */
export function Icons({ design, open }: SystemProps) {
  const { picked, line, sets, sample } = design.system.icons
  const { press, busy, problem } = usePress()
  const [typed, setTyped] = useState('')
  const words = useRested(typed.trim())
  const query = new URLSearchParams({ q: words, sets: picked.join(','), project: design.id })
  const reading = useRead<{ total: number; icons: { ref: string; svg: string }[] }>(
    words ? `/design/icons?${query}` : undefined,
    changesDesign,
  )
  const pick = (id: string, on: boolean) =>
    press(() =>
      open.post('icons', { sets: on ? [...picked, id] : picked.filter((one) => one !== id) }),
    )

  return (
    <>
      <section>
        <Label>Draws with {line}</Label>
        <div className="design-icons">
          {sample.map(({ ref, svg }) => (
            <Icon key={ref} svg={svg} name={ref} />
          ))}
        </div>
      </section>
      <section>
        <Label>Sets</Label>
        <ul className="design-rows">
          {sets.map(({ id, name, style, count: many, licence, picked: on, sample: few }) => (
            <li key={id}>
              <span className="design-icons">
                {few.slice(0, 4).map((svg) => (
                  <Icon key={svg} svg={svg} />
                ))}
              </span>
              {id === OWN ? (
                <span>
                  {name}
                  <small>
                    {[many > 0 && count(many, 'icon'), style].filter(Boolean).join(' · ')}
                  </small>
                </span>
              ) : (
                <Toggle
                  label={name}
                  line={[count(many, 'icon'), style, licence].filter(Boolean).join(' · ')}
                  on={on}
                  free={!busy}
                  onChange={(next) => pick(id, next)}
                />
              )}
            </li>
          ))}
        </ul>
        <Failed problem={problem} />
        <AddFiles
          label="Add SVG icons"
          accept=".svg"
          isText
          onFiles={async (files) => open.post(['icons', 'add'], { files: files.map(asText) })}
        />
      </section>
      <section>
        <Label>Find</Label>
        <Search value={typed} onChange={setTyped} placeholder="Find an icon" />
        {words && (
          <Loaded reading={reading} doing="Looking">
            {({ total, icons }) => (
              <>
                <div className="design-icons">
                  {icons.map(({ ref, svg }) => (
                    <Icon key={ref} svg={svg} name={ref} />
                  ))}
                </div>
                <p className="design-quiet">
                  {icons.length === 0
                    ? 'No icon with these words.'
                    : `${icons.length} of ${total.toLocaleString('en')} icons`}
                </p>
              </>
            )}
          </Loaded>
        )}
      </section>
    </>
  )
}

function asText({ name, data = '' }: PickedFile) {
  const bytes = Uint8Array.from(atob(data.split(',')[1] ?? ''), (letter) => letter.charCodeAt(0))
  return { name, svg: new TextDecoder().decode(bytes) }
}
