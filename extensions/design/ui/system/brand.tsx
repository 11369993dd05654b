import { useState } from 'react'
import { count } from '#packages/contracts'
import { Field, Label, Pill, Press, useRead } from '#packages/ui'
import type { Brand as BrandKit } from '../../engine/brands/brands.ts'
import { changesDesign } from '../views.ts'
import type { SystemProps } from './pages.ts'

/** The brand that the design follows, and the others there are. */
export function Brand({ design, open }: SystemProps) {
  const { brand } = design.system
  const { view: kits = [] } = useRead<BrandKit[]>('/design/brands', changesDesign)
  const [name, setName] = useState(design.name)
  const twin = kits.find((kit) => kit.name.toLowerCase() === name.trim().toLowerCase())
  const post = (action: string, kit?: string) =>
    open.post(['brand', action], kit ? { name: kit } : {})
  return (
    <section>
      <Label>Brand</Label>
      {brand?.changed && (
        <div className="design-standing">
          <div>
            <b>{brand.name} changed since this design took it over.</b>
            {brand.diff.map((token) => (
              <small key={token.name}>
                {token.label}: {token.was.light ?? 'none'} → {token.now.light ?? 'none'}
              </small>
            ))}
            {brand.fonts && <small>New fonts: {brand.fonts.join(', ')}</small>}
          </div>
          <Press kind="sm" label="Take it over" onPress={() => post('update')} />
        </div>
      )}
      <ul className="design-rows">
        {kits.map(({ name: kit, colours, fonts, designs, from }) => (
          <li key={kit}>
            <span>
              {kit}
              <small>
                {[
                  fonts.join(', '),
                  from && `from ${from}`,
                  `followed by ${count(designs, 'design')}`,
                ]
                  .filter(Boolean)
                  .join(' · ')}
              </small>
            </span>
            <span className="design-ramp" aria-hidden>
              {colours.slice(0, 6).map(({ label, light }) => (
                <i key={label} style={{ background: light }} />
              ))}
            </span>
            {kit === brand?.name ? (
              <Pill tone="ok">Followed</Pill>
            ) : (
              <Press kind="sm" label="Follow it" onPress={() => post('use', kit)} />
            )}
          </li>
        ))}
      </ul>
      <div className="design-make">
        <Field
          label="Make this design’s system a brand"
          value={name}
          onChange={setName}
          line={
            twin
              ? `It takes the place of the brand ${twin.name}, followed by ${count(twin.designs, 'design')}.`
              : 'Other designs can follow it then.'
          }
        />
        <Press
          kind="sm"
          label={twin ? 'Replace it' : 'Make it'}
          on={name.trim() !== ''}
          onPress={() => post('make', name.trim())}
        />
      </div>
    </section>
  )
}
