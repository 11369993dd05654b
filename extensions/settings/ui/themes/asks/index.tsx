import { Composer } from '#packages/parts/src/chat/index.ts'
import { Failed, Loaded, request, usePress } from '#packages/ui'
import type { ThemePanel } from '../../../engine/types.ts'
import { pathOf, pressTheme, useThemePanel, useThemes } from '../views.ts'
import { filesFor } from './files-for.ts'
import { Turn } from './turn.tsx'
import { Worker } from './worker.tsx'

/** A theme changed by asking: what was asked, what came of it, and more. */
export function ThemeAsks({ id }: { id: string }) {
  const reading = useThemePanel(id)
  const { view: themes } = useThemes()
  const isGone = themes && !themes.mine.some((theme) => theme.id === id)
  if (isGone || (reading.view && !reading.view.talk.open)) return null
  return (
    <Loaded reading={reading} doing="Reading what you asked">
      {(panel) => <Panel id={id} panel={panel} onChange={reading.show} />}
    </Loaded>
  )
}

function Panel(props: { id: string; panel: ThemePanel; onChange(panel: ThemePanel): void }) {
  const { id, panel, onChange } = props
  const { talk, who, models } = panel
  const { press, problem } = usePress()
  const pick = (by: object) =>
    press(async () => onChange(await request('PUT', pathOf(id, 'helper'), { who: by })))
  return (
    <div className="settings-asks">
      <div className="settings-turns">
        {talk.turns.length === 0 && (
          <p className="settings-quiet">
            Say what it should feel like. A picture gives its colours, and an editor’s theme file
            all of it.
          </p>
        )}
        {talk.turns.map((turn) => (
          <Turn
            key={turn.n}
            theme={id}
            turn={turn}
            changes={talk.changes.filter((change) => change.turn === turn.n)}
          />
        ))}
      </div>
      <Failed problem={problem} />
      <Composer
        label="Change the theme"
        placeholder="Warmer, like paper"
        keep={`theme-${id}`}
        files
        models={who.helper ? false : models}
        onPick={({ model }) => pick({ model })}
        onSend={async (words, { model }, files) => {
          const by = who.helper ? { helper: who.helper } : { model }
          onChange(await pressTheme(id, 'ask', { words, who: by, ...filesFor(files) }))
        }}
        onStop={talk.working ? async () => onChange(await pressTheme(id, 'stop')) : undefined}
      >
        <Worker panel={panel} onPick={pick} />
      </Composer>
    </div>
  )
}
