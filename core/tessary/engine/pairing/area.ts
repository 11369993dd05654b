import type { Context } from 'hono'
import { bodyOf } from '#packages/engine'
import { background } from '../background.ts'
import { callerOf } from '../device/caller.ts'
import type { Area } from '../types/areas.ts'
import { accept } from './accept.ts'
import { dropPairing, pairingAtStart } from './held-pairing.ts'
import { acceptMachine, machineJoinOf, startMachineJoin } from './machines.ts'
import { pairNews } from './pair-news.ts'
import { pairingView } from './pairing-view.ts'
import { pastePairing } from './paste-pairing.ts'
import { refuse } from './refuse.ts'
import { removePhone } from './remove-phone.ts'
import { startComputerLink, startPairing } from './start-pairing.ts'

/** How phones, computers and machines come onto the person’s list, and off it. */
export const pairing: Area = {
  answers: { pairNews },
  routes(door, n) {
    const view = (c: Context) => c.json(n.on.view())
    door.post('/tessary/pair/start', async (c) => {
      await startPairing(n)
      return view(c)
    })
    door.post('/tessary/pair/computer', async (c) => {
      await startComputerLink(n)
      return view(c)
    })
    door.post('/tessary/pair/paste', async (c) => {
      const { link = '' } = await bodyOf(c)
      await pastePairing(n, String(link))
      return view(c)
    })
    door.post('/tessary/pair/accept', async (c) => {
      const { pick } = await bodyOf(c)
      await accept(n, typeof pick === 'string' ? pick : undefined)
      return view(c)
    })
    door.post('/tessary/pair/refuse', async (c) => {
      await refuse(n)
      return view(c)
    })
    door.post('/tessary/devices/:id/remove', async (c) => {
      const { told } = await removePhone(n, c.req.param('id'))
      return c.json({ ...n.on.view(), told })
    })

    door.use('/tessary/pair/machine/*', async (c, next) => {
      // To a phone these aren’t there: it must not bring in what can run work.
      if (callerOf(c).origin === 'device') return c.json({ error: 'no such route' }, 404)
      await next()
    })
    door.post('/tessary/pair/machine', async (c) => c.json(await startMachineJoin(n)))
    door.get('/tessary/pair/machine/:hash', (c) => c.json(machineJoinOf(n, c.req.param('hash'))))
    door.post('/tessary/pair/machine/:hash/accept', async (c) => {
      const { pick } = await bodyOf(c)
      return c.json(await acceptMachine(n, c.req.param('hash'), pick))
    })
  },
  resume: (n) => void background(n, 'taking up the open pairing', () => pairingAtStart(n)),
  view: (n) => ({ pairing: pairingView(n) }),
  forget: (n) => dropPairing(n),
}
