import { count } from '#packages/contracts'
import { Label, Pill } from '#packages/ui'
import { place } from '../places.ts'
import type { SystemProps } from './pages.ts'
import { usedWords } from './used-words.ts'

/** The pieces that the screens are made of. */
export function Components({ design }: SystemProps) {
  const { components } = design.system
  if (components.length === 0) {
    return (
      <p className="design-quiet">
        No components yet. They come as screens need the same piece twice.
      </p>
    )
  }
  return (
    <section>
      <Label>Components</Label>
      <ul className="design-rows">
        {components.map(({ name, made: line, uses, screens, clean, examples }) => (
          <li key={name}>
            <a href={place(design.id, 'system', 'component', name)}>
              {name}
              <small>
                {[
                  usedWords(uses, screens.length),
                  examples.length > 0 && count(examples.length, 'example'),
                  line,
                ]
                  .filter(Boolean)
                  .join(' · ')}
              </small>
            </a>
            {!clean && <Pill tone="warn">Has colours of its own</Pill>}
          </li>
        ))}
      </ul>
    </section>
  )
}
