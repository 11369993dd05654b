import { Head, Loaded, useRead } from '#packages/ui'
import type { GeneralPage } from '../../engine/types.ts'
import { changesPage } from '../page-views.ts'
import { Background } from './background.tsx'
import { LoginToggle } from './login-toggle.tsx'
import { Places } from './places.tsx'
import { Version } from './version.tsx'
import { WorkPlace } from './work-place.tsx'

const changesGeneral = changesPage('general', 'updates')

/** Settings › General: the version, where everything lies, and what happens by itself. */
export function General() {
  const reading = useRead<GeneralPage>('/settings/general', changesGeneral)
  return (
    <>
      <Head title="General" />
      <Loaded reading={reading} doing="Looking at your home">
        {(page) => (
          <div className="settings-page">
            <Version row={page.version} />
            <WorkPlace work={page.work} onChange={reading.show} />
            <Places page={page} onChange={reading.show} />
            <LoginToggle onChange={reading.show} />
            <Background />
          </div>
        )}
      </Loaded>
    </>
  )
}
