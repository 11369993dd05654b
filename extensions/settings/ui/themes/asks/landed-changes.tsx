import type { FontValue } from '#packages/contracts'
import { Press } from '#packages/ui'
import type { LandedChange } from '../../../engine/types.ts'
import { fontName } from '../font-choices.ts'
import { partWords } from '../part-words.ts'
import { pressTheme, useThemes } from '../views.ts'

/** What a turn changed, each with its way back. */
export function LandedChanges({ theme, changes }: { theme: string; changes: LandedChange[] }) {
  const { show } = useThemes()
  const standing = changes.filter(({ undone }) => !undone).map(({ id }) => id)
  const undo = async (ids: string[]) => show(await pressTheme(theme, 'undo', { changes: ids }))
  if (changes.length === 0) return null
  return (
    <>
      <ul className="settings-landed" aria-label="What changed">
        {changes.map(({ id, part, from, to, undone }) => (
          <li key={id} className={undone ? 'undone' : undefined}>
            <span>{partWords(part)}</span>
            <Value part={part} value={from} />
            <span className="settings-quiet">to</span>
            <Value part={part} value={to} />
            {changes.length > 1 && (
              <Press
                label={undone ? 'Undone' : 'Undo'}
                kind="quiet sm"
                on={!undone}
                onPress={() => undo([id])}
              />
            )}
          </li>
        ))}
      </ul>
      <Press
        label={standing.length === 0 ? 'Undone' : changes.length > 1 ? 'Undo all' : 'Undo'}
        kind="sm"
        on={standing.length > 0}
        onPress={() => undo(standing)}
      />
    </>
  )
}

function Value({ part, value }: { part: string; value: unknown }) {
  if (value === null || value === undefined) return <span>by itself</span>
  if (typeof value === 'string' && value.startsWith('#')) {
    return <i title={value} style={{ background: value }} />
  }
  if (typeof value === 'number') return <span>{value}</span>
  return <span>{fontName(value as FontValue, part === 'code-font' ? 'code' : 'text')}</span>
}
