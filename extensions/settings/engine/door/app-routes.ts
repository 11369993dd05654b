import { badInput } from '#packages/contracts'
import { bodyOf, type Door, type InstalledView } from '#packages/engine'
import { appSettings, setAppSettings } from '../apps/app-settings.ts'
import { agree, installedOf } from '../apps/installed.ts'
import { usedBy } from '../apps/used-by.ts'
import { settings } from '../bound.ts'

/** The apps’ own settings, the extensions that the person installed, and who uses an account. */
export function appRoutes(door: Door) {
  const withView = (view: InstalledView | null = null) => ({ ...installedOf(), said: view })

  door.get('/settings/used', (c) => c.json(usedBy()))

  door.get('/settings/installed', (c) => c.json(installedOf()))
  door.post('/settings/installed/look', async (c) => {
    await settings().e.hooks.installed?.look()
    return c.json(installedOf())
  })
  door.post('/settings/installed/:id/on', async (c) => {
    const { read } = await bodyOf(c)
    const id = c.req.param('id')
    const view = await host().on(id, typeof read === 'string' ? read : '')
    agree(view)
    return c.json(withView(view))
  })
  door.post('/settings/installed/:id/off', async (c) =>
    c.json(withView(await host().off(c.req.param('id')))),
  )
  door.post('/settings/installed/:id/again', async (c) =>
    c.json(withView(await host().startAgain(c.req.param('id')))),
  )
  door.post('/settings/installed/:id/remove', async (c) => {
    await host().remove(c.req.param('id'))
    return c.json(withView())
  })

  door.get('/settings/apps', async (c) => c.json(await appSettings()))
  door.put('/settings/apps', async (c) => {
    await setAppSettings(await bodyOf(c))
    return c.json(await appSettings())
  })
}

function host() {
  const { installed } = settings().e.hooks
  if (!installed) throw badInput('Extensions you install aren’t loaded in this engine.')
  return installed
}
