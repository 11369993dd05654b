import { Label, Press } from '#packages/ui'
import type { ColourEntry } from '../../engine/types/system-view.ts'
import { Colour } from './colour.tsx'
import type { SystemProps } from './pages.ts'
import { Tokens } from './tokens.tsx'
import { usedWords } from './used-words.ts'

/** The colours with their contrast, what is hard to read with its fix, corners and spaces. */
export function Colours({ design, open }: SystemProps) {
  const { colours, contrast, radii, spacing } = design.system
  return (
    <>
      {contrast.length > 0 && (
        <section>
          <Label aside={contrast.length}>Hard to read</Label>
          <ul className="design-rows">
            {contrast.map(({ line, fix }) => (
              <li key={`${fix.name} ${fix.theme} ${line}`}>
                <span>{line}</span>
                <Press
                  kind="sm"
                  label={fix.label}
                  onPress={() => open.post(['contrast', 'fix'], fix)}
                />
              </li>
            ))}
          </ul>
        </section>
      )}
      <section>
        <Label>Colours</Label>
        {colours.length === 0 && <p className="design-quiet">No colours yet.</p>}
        <ul className="design-rows">
          {colours.map((colour) => (
            <li key={colour.name} className="tall">
              <Colour colour={colour} open={open} />
              <span className="design-ramp" aria-hidden>
                {colour.ramp.map((step, n) => (
                  // biome-ignore lint/suspicious/noArrayIndexKey: nine steps in their order
                  <i key={n} style={{ background: step }} />
                ))}
              </span>
              <small>{factsOf(colour)}</small>
            </li>
          ))}
        </ul>
      </section>
      <Tokens title="Corners" tokens={radii} open={open} />
      <Tokens title="Spaces" tokens={spacing} open={open} />
    </>
  )
}

function factsOf({ about, uses, screens, contrast }: ColourEntry): string {
  const on = contrast?.on ? ` against ${contrast.on}` : ''
  return [
    about,
    usedWords(uses, screens),
    contrast && `contrast ${contrast.light} : 1${on}`,
    contrast?.dark !== undefined && `${contrast.dark} : 1 in the dark`,
    contrast?.level,
  ]
    .filter(Boolean)
    .join(' · ')
}
