import { isDropped, isFrame } from '#packages/contracts'
import { linkHash, makeJoinAsk, readJoinAnswer } from '#packages/contracts/tessary-crypto.ts'
import { background } from '../background.ts'
import { deviceForm, deviceSystem } from '../device/form.ts'
import { secretOf } from '../device/key.ts'
import { deviceOf } from '../device/records.ts'
import { lastN, nextN, setLastN } from '../frames/numbers.ts'
import { count } from '../frames/send.ts'
import { addressFor } from '../link/address.ts'
import { makeLink } from '../link/make-link.ts'
import type { FeatureState } from '../types/feature-state.ts'
import type { Link } from '../types/link.ts'
import type { AskedPhone, LiteAsk } from '../types/pairing.ts'
import { endAsk, isAsking, readLite } from './lite-ask.ts'

/** Between two asks while the phone is off. */
const LONGEST_WAIT_MS = 30_000

/** How many looks at a joining come to one at the phone’s list, while the phone is there. */
const LOOK_EVERY = 15

/** The link of a computer that is on no list yet, over which it asks a phone to put it on one. */
export function guestLink(n: FeatureState, lite: LiteAsk, asked: AskedPhone): Link {
  return makeLink(n, {
    url() {
      const ownDevice = deviceOf(n)
      return (
        ownDevice && addressFor(n, { 'x-sign': ownDevice.signPub, 'x-seal': ownDevice.sealPub })
      )
    },
    onOpen: () => void background(n, 'asking the phone', () => askAgain(n, lite, asked)),
    onMessage: (message) => hearPhone(n, lite, asked, message),
    onClose() {},
  })
}

/** The phone may have said yes meanwhile. */
async function askAgain(n: FeatureState, lite: LiteAsk, asked: AskedPhone) {
  await readLite(n, lite, asked)
  await sendAsk(n, lite, asked)
}

async function sendAsk(n: FeatureState, lite: LiteAsk, asked: AskedPhone) {
  const secret = await secretOf(n)
  const ownDevice = deviceOf(n)
  if (!secret || !ownDevice || !isAsking(n, lite) || !lite.link?.isOpen()) return
  const { id, root, work } = asked
  const number = nextN(n, root.id)
  const frame = makeJoinAsk(secret, {
    id,
    handle: lite.handle,
    root,
    name: ownDevice.name,
    form: ownDevice.form ?? deviceForm(n),
    system: ownDevice.system ?? deviceSystem(n),
    work,
    n: number,
    now: n.sw.wall(),
  })
  asked.sent = number
  lite.link.send(JSON.stringify(frame))
  lookLater(n, lite, asked)
}

/** The relay may have lost the phone’s yes: then only the list tells of it. */
function lookLater(n: FeatureState, lite: LiteAsk, asked: AskedPhone) {
  asked.timer?.()
  const waitMs = n.sw.poll * LOOK_EVERY
  asked.timer = n.e.after(waitMs, 'tessary: reading the phone’s list', async () => {
    await readLite(n, lite, asked)
    if (isAsking(n, lite)) lookLater(n, lite, asked)
  })
}

function hearPhone(n: FeatureState, lite: LiteAsk, asked: AskedPhone, message: unknown) {
  if (!isAsking(n, lite)) return
  if (isDropped(message)) {
    if (message.dropped === asked.sent) askLater(n, lite, asked)
    return
  }
  if (!isFrame(message)) return count(n, 'shape')

  const { head, from } = message
  const knowsHead = !head || asked.chain.some((link) => linkHash(link) === head)
  const read = () => void background(n, 'reading the phone’s list', () => readLite(n, lite, asked))
  if (from === asked.root.id && !knowsHead) read()
  if (!n.secret) return
  const answer = readJoinAnswer(message, {
    secret: n.secret,
    root: asked.root,
    id: asked.id,
    now: n.sw.wall(),
    lastN: (sender) => lastN(n, sender),
  })
  if (answer.said === undefined) return count(n, answer.why)
  setLastN(n, from, message.n)
  if (answer.said === 'refused') return endAsk(n, lite, 'refused')
  asked.name = answer.name
  read()
  // Should that reading fail, there is another.
  askLater(n, lite, asked)
}

function askLater(n: FeatureState, lite: LiteAsk, asked: AskedPhone) {
  asked.timer?.()
  const waitMs = Math.min(asked.waitMs ?? n.sw.poll, LONGEST_WAIT_MS)
  asked.waitMs = waitMs * 2
  asked.timer = n.e.after(waitMs, 'tessary: asking the phone again', () => askAgain(n, lite, asked))
}
