import { useState } from 'react'
import { count } from '#packages/contracts'
import { Label, Loaded, Press, Search, useRead, useRested } from '#packages/ui'
import type { GoogleHit } from '../../engine/fonts/google-list.ts'
import type { OpenDesign } from '../views.ts'

/** Fonts to fetch. Google is asked only once something is looked for. */
export function GoogleFonts({ open }: { open: OpenDesign }) {
  const [typed, setTyped] = useState('')
  const words = useRested(typed.trim())
  const path = words ? `/design/google-fonts?${new URLSearchParams({ q: words })}` : undefined
  const reading = useRead<GoogleHit[]>(path)
  return (
    <section>
      <Label>Google Fonts</Label>
      <Search value={typed} onChange={setTyped} placeholder="Find a font" />
      {path && (
        <Loaded reading={reading} doing="Looking">
          {(fonts) => (
            <ul className="design-rows">
              {fonts.length === 0 && <li>No font by that name.</li>}
              {fonts.map(({ family, category, styles, variable, arabic }) => (
                <li key={family}>
                  <span>
                    {family}
                    <small>
                      {[
                        category,
                        count(styles, 'style'),
                        variable && 'any weight',
                        arabic && 'Arabic too',
                      ]
                        .filter(Boolean)
                        .join(' · ')}
                    </small>
                  </span>
                  <Press
                    kind="sm"
                    label="Add"
                    onPress={() => open.post(['fonts', 'google'], { family })}
                  />
                </li>
              ))}
            </ul>
          )}
        </Loaded>
      )}
    </section>
  )
}
