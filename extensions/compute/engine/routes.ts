import { bodyOf, type Door, type Engine, inEngine } from '#packages/engine'
import { machinesView } from './machines/machine-view.ts'
import { openMachine } from './machines/open-machine.ts'
import { removeMachine } from './machines/remove-machine.ts'
import { startMachine, stopMachine } from './machines/start-machine.ts'
import { addMachine } from './making/add-machine.ts'
import { orderMachine } from './making/order-machine.ts'
import { installProvider } from './providers/install.ts'
import { providersView } from './providers/providers-view.ts'
import { footprintOf, uninstallProvider } from './providers/uninstall.ts'
import { ownDoor } from './world/own-door.ts'

export function routes(door: Door, e: Engine) {
  inEngine(e, ownDoor).door = door

  door.get('/compute/providers', async (c) => c.json(await providersView()))
  door.post('/compute/providers/:id/install', async (c) => {
    await installProvider(c.req.param('id'))
    return c.json(await providersView())
  })
  door.get('/compute/providers/:id/footprint', async (c) =>
    c.json(await footprintOf(c.req.param('id'))),
  )
  door.delete('/compute/providers/:id', async (c) => {
    await uninstallProvider(c.req.param('id'))
    return c.json(await providersView())
  })

  door.get('/compute/machines', async (c) => c.json(await machinesView()))
  door.post('/compute/machines', async (c) => {
    const { provider, offer, size, name } = await bodyOf(c)
    const order = {
      provider: textOf(provider),
      offer: textOf(offer),
      size: textOf(size),
      name: textOf(name),
    }
    return c.json(await orderMachine(order))
  })
  door.post('/compute/machines/:id/start', async (c) =>
    c.json(await startMachine(c.req.param('id'))),
  )
  door.post('/compute/machines/:id/stop', async (c) => c.json(await stopMachine(c.req.param('id'))))
  door.delete('/compute/machines/:id', async (c) => c.json(await removeMachine(c.req.param('id'))))
  door.get('/compute/machines/:id/open', async (c) => c.json(await openMachine(c.req.param('id'))))
  door.post('/compute/machines/:id/add', async (c) => {
    const { pick } = await bodyOf(c)
    return c.json(await addMachine(c.req.param('id'), pick))
  })
}

function textOf(value: unknown) {
  return typeof value === 'string' ? value : ''
}
