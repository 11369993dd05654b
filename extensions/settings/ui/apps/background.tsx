import { Card, Failed, request, Seg, useKnown, useRead } from '#packages/ui'
import type { AppSettings } from '../../engine/types.ts'
import { changesPage } from '../page-views.ts'
import { useChanges } from '../use-changes.ts'

const changesApps = changesPage('apps')

const EVERY = [5, 15, 60] as const
const PACES: { value: AppSettings['studio']['pace']; label: string }[] = [
  { value: 'quiet', label: 'Quiet' },
  { value: 'balanced', label: 'Balanced' },
  { value: 'fast', label: 'Fast' },
]

/** What the workspaces do by themselves. Only of those that are there. */
export function Background() {
  const reading = useRead<AppSettings>('/settings/apps', changesApps)
  const { change, problem } = useChanges()
  const extensions = useKnown()?.extensions ?? []
  const isHere = (app: string) => extensions.some(({ id }) => id === app)
  const { view } = reading
  if (!view || !(isHere('inbox') || isHere('studio'))) return null
  const set = (settings: object) =>
    change(async () => reading.show(await request('PUT', '/settings/apps', settings)))
  return (
    <Card title="By itself">
      <div className="settings-choices">
        {isHere('inbox') && (
          <div>
            <span>The Inbox looks for messages every</span>
            <Seg
              label="The Inbox looks for messages every"
              value={String(view.inbox.every)}
              options={EVERY.map((every) => ({ value: String(every), label: `${every} min` }))}
              onChange={(every) => set({ inbox: { every: Number(every) } })}
            />
          </div>
        )}
        {isHere('studio') && (
          <div>
            <span>Studio reads new pictures and films</span>
            <Seg
              label="Studio’s pace"
              value={view.studio.pace}
              options={PACES}
              onChange={(pace) => set({ studio: { pace } })}
            />
          </div>
        )}
      </div>
      <Failed problem={problem} />
    </Card>
  )
}
