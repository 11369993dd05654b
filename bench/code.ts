import { join } from 'node:path'
import { engine, inEngine, load, mount, ownCall, server } from '#packages/engine'
import { code } from '../extensions/code/engine/bound.ts'
import { write } from '../extensions/code/engine/sessions/thread.ts'
import type { CodeSession, SessionRead } from '../extensions/code/engine/types.ts'

/*
 * What a thread’s length adds to a look at a session that works, which the window takes with every
 * step: only the items from the first on that may still change. A thread of 200 entries is the floor
 * for one of 20,000.
 */

const LOOKS = 300

async function measure(entries: number) {
  const e = engine({ memory: true, quiet: true, env: {} })
  const apps = await load([join(import.meta.dirname, '../extensions/code')])
  mount(e, apps)
  const door = server(e, { token: 'a token', apps })
  const session = {
    id: 'code-1',
    project: 'shop',
    title: 'Say hi',
    helper: 'claude-code',
    state: 'working',
    mode: 'edit',
    dirs: [],
    turns: 1,
    startedAt: 1,
    at: 1,
    run: '',
    task: '',
  } as unknown as CodeSession
  let steps = 0

  function step() {
    const call = `1:${++steps}`
    write.call(session, 1, call, 'Read', 'src/cart.ts')
    write.result(session, 1, { call, tool: 'Read', state: 'done', output: 'a line\n'.repeat(50) })
  }
  async function look(after: number): Promise<SessionRead> {
    const path = `/code/sessions/${session.id}/steps?after=${after}`
    const answer = await door.request(path, {}, ownCall({ origin: 'button', user: true }))
    return answer.json() as Promise<SessionRead>
  }

  const taken: number[] = []
  await inEngine(e, async () => {
    code().sessions.put(session)
    write.open(session)
    e.sessions.entries.batch(() => {
      while (2 * steps < entries) step()
    })
    let { settled } = await look(0)
    for (let n = 0; n < LOOKS; n++) {
      step()
      const from = performance.now()
      ;({ settled } = await look(settled))
      taken.push(performance.now() - from)
    }
  })
  e.close()
  return taken.sort((a, b) => a - b)[LOOKS >> 1] ?? Number.NaN
}

const floor = await measure(200)
const long = await measure(20_000)
console.log(
  `a look at a session of 20,000 entries: ${long.toFixed(2)} ms, ${(long / floor).toFixed(1)} times one of 200`,
)
