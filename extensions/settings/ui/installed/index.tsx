import { useEffect } from 'react'
import { Btn, Empty, Head, Loaded, Press, useRead } from '#packages/ui'
import type { Installed } from '../../engine/types.ts'
import { changesPage } from '../page-views.ts'
import { Extension } from './extension.tsx'
import { look } from './look.ts'

const changesInstalled = changesPage('installed')

/** Settings › Extensions: what one put into the extensions folder, and what each may reach. */
export function InstalledPage() {
  const reading = useRead<Installed>('/settings/installed', changesInstalled)
  const { view, show } = reading
  // What was put there or changed since the start is seen without a press.
  useEffect(() => {
    look().catch(() => {})
  }, [])
  return (
    <>
      <Head title="Extensions">
        {view && view.list.length > 0 && (
          <Press label="Look again" kind="quiet sm" onPress={async () => show(await look())} />
        )}
      </Head>
      <Loaded reading={reading} doing="Reading your extensions">
        {({ folder, list, agreed }) =>
          list.length === 0 ? (
            <Empty title="No extensions yet." line={`Put one into ${folder}, then look again.`}>
              <Btn onClick={() => void look().then(show)}>Look again</Btn>
            </Empty>
          ) : (
            <div className="settings-page">
              {list.map((extension) => (
                <Extension
                  key={extension.id}
                  extension={extension}
                  agreed={agreed[extension.id]}
                  onChange={show}
                />
              ))}
              <p className="settings-quiet">They lie in {folder}.</p>
            </div>
          )
        }
      </Loaded>
    </>
  )
}
