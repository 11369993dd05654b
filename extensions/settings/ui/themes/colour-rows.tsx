import { CODE_PARTS, COLOUR_KEYS, type Theme } from '#packages/contracts'
import { Card } from '#packages/ui'
import type { CatalogueTheme } from '../../engine/types.ts'
import { ColourRow } from './colour-row.tsx'
import { CODE_WORDS, COLOUR_WORDS } from './part-words.ts'

/** Each colour of a theme, beside its source’s. */
export function ColourRows(props: {
  theme: Theme
  source?: CatalogueTheme
  onPick(change: object): void
}) {
  const { theme, source, onPick } = props
  const { colours, changed } = theme
  return (
    <div className="settings-beside">
      <Card title="Colours">
        {COLOUR_KEYS.map((key) => (
          <ColourRow
            key={key}
            label={COLOUR_WORDS[key]}
            colour={colours[key]}
            source={source?.colours[key]}
            changed={changed.includes(key)}
            onPick={(colour) => onPick({ colours: { [key]: colour } })}
          />
        ))}
      </Card>
      <Card title="Code">
        {CODE_PARTS.map((part) => (
          <ColourRow
            key={part}
            label={CODE_WORDS[part]}
            colour={colours.code[part]}
            source={source?.colours.code[part]}
            changed={changed.includes(`code-${part}`)}
            onPick={(colour) => onPick({ colours: { code: { [part]: colour } } })}
          />
        ))}
      </Card>
    </div>
  )
}
