import {
  type FontKind,
  type FontsHere,
  fontHere,
  TEXT_SIZES,
  type Theme,
} from '#packages/contracts'
import { Card, MARKS, Mark, Menu, Press, Progress, Pulse, request, Seg } from '#packages/ui'
import type { ThemesView } from '../../engine/types.ts'
import { fontChoices, fontName, openState } from './font-choices.ts'

interface FontProps {
  theme: Theme
  fonts: FontsHere
  onPick(change: object): void
  onChange(view: ThemesView): void
}

/** What a theme is set in. */
export function FontRows(props: FontProps) {
  const { theme, onPick } = props
  return (
    <Card title="Type">
      <div className="settings-choices">
        <FontRow kind="text" label="Font" {...props} />
        <div>
          <span>Size</span>
          <Seg
            label="Size"
            value={String(theme.text.size)}
            options={TEXT_SIZES.map((size) => ({ value: String(size), label: `${size}` }))}
            onChange={(size) => onPick({ text: { size: Number(size) } })}
          />
        </div>
        <FontRow kind="code" label="Font of code" {...props} />
      </div>
    </Card>
  )
}

function FontRow(props: FontProps & { kind: FontKind; label: string }) {
  const { kind, label, theme, fonts, onPick, onChange } = props
  const { font } = theme[kind]
  const name = fontName(font, kind)
  const state = openState(font, kind, fonts)
  const get = async () => onChange(await request('POST', `/settings/fonts/${state?.id}/get`))
  return (
    <div>
      <span>{label}</span>
      <Menu
        label={`${label}: ${name}`}
        find="Find a font"
        items={fontChoices(kind, fonts).map(({ value, ...choice }) => ({
          label: choice.name,
          line: choice.line,
          group: choice.group,
          on: choice.name === name,
          onClick: () => onPick({ [kind]: { font: value } }),
        }))}
      >
        {name} <Mark mark={MARKS.DOWN} size={10} />
      </Menu>
      {!state && !fontHere(font, fonts) && (
        <p className="settings-font-state settings-quiet">
          {name} isn’t on this computer. The usual font stands in for it.
        </p>
      )}
      {state?.state === 'getting' && (
        <div className="settings-font-state">
          <Pulse>{`Getting ${name}`}</Pulse>
          <Progress part={state.got / state.total} label={`Getting ${name}`} />
        </div>
      )}
      {(state?.state === 'failed' || state?.state === 'missing') && (
        <div className="settings-font-state">
          <span className="k-wrong">
            {state.state === 'failed' ? state.line : `${name} isn’t on this computer yet.`}
          </span>
          <Press label="Get it" kind="sm" onPress={get} />
        </div>
      )}
    </div>
  )
}
