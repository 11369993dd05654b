import { bodyOf } from '#packages/engine'
import { background } from '../background.ts'
import { callerOf } from '../device/caller.ts'
import type { Area } from '../types/areas.ts'
import { presses, textIn } from '../view/press.ts'
import { acceptDevice, finishAccepted } from './accept.ts'
import { dropPairing, pairingAtStart } from './held-pairing.ts'
import { acceptMachine, machineJoinOf, startMachineJoin } from './machines.ts'
import { pairNews } from './pair-news.ts'
import { pairingView } from './pairing-view.ts'
import { pastePairing } from './paste-pairing.ts'
import { refusePairing } from './refuse.ts'
import { removePhone } from './remove-phone.ts'
import { startComputerLink, startPairing } from './start-pairing.ts'

/** How phones, computers and machines come onto the person’s list, and off it. */
export const pairing: Area = {
  answers: { pairNews },
  routes(door, n) {
    const press = presses(door, n)
    press('/tessary/pair/start', () => startPairing(n))
    press('/tessary/pair/computer', () => startComputerLink(n))
    press('/tessary/pair/paste', (body) => pastePairing(n, textIn(body, 'link')))
    press('/tessary/pair/accept', (body) => acceptDevice(n, textIn(body, 'pick')))
    press('/tessary/pair/refuse', () => refusePairing(n))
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
      const pick = textIn(await bodyOf(c), 'pick')
      return c.json(await acceptMachine(n, c.req.param('hash'), pick))
    })
  },
  listMoved: finishAccepted,
  resume(n) {
    void background(n, 'taking up the open pairing', async () => {
      await pairingAtStart(n)
      finishAccepted(n)
    })
  },
  view: (n) => ({ pairing: pairingView(n) }),
  forget: (n) => dropPairing(n),
}
