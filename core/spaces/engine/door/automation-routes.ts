import type { Context } from 'hono'
import { badInput, missing } from '#packages/contracts'
import { bodyOf, type Door } from '#packages/engine'
import { checked, seeCutOff } from '#packages/programs'
import { compile } from '../automations/compile.ts'
import { host } from '../automations/host.ts'
import { findRecord } from '../automations/records.ts'
import { setUpThread, threadOf } from '../automations/thread.ts'
import { page } from '../records/page.ts'
import { automationPicks, keepBy, keptBy } from '../set-up/picks.ts'
import { idOf, nameOf, spaceOf, textOf, textsOf } from './asked.ts'
import { dataOf, press } from './press.ts'

const MOST_FILES = 10

/** What the last route of an automation does; all else has a route of its own. */
const ACTIONS = ['approve', 'put-back', 'pause', 'resume', 'run', 'trash']

/** The automations of a space: written by the agent or the person, approved, and switched. */
export function automationRoutes(door: Door) {
  door.post('/spaces/:id/automations/check', async (c) => {
    const program = textOf((await bodyOf(c)).program)
    if (!program.trim()) throw badInput('Write the program first.')
    return c.json(checked(compile(program)))
  })
  door.post('/spaces/:id/automations/set-up', async (c) => {
    const want = textOf((await bodyOf(c)).want)
    const card = await press('spaces.automation', { space: idOf(c), action: 'set-up', want })
    const { session = null, automation: name = null } = dataOf(card)
    const { task = null, summary, open = null } = card
    return c.json({ task, summary, session, name, open })
  })
  door.get('/spaces/:id/setup/:session', (c) =>
    c.json(setUpThread(spaceOf(c), c.req.param('session'))),
  )

  door.get('/spaces/:id/automations/:name', (c) => {
    const thread = openedThread(c)
    const { automation, program, files, approvedFiles, summary, params, values } = thread
    return c.json({ automation, program, files, approvedFiles, summary, params, values })
  })
  door.get('/spaces/:id/automations/:name/thread', (c) => c.json(openedThread(c)))
  door.get('/spaces/:id/automations/:name/picks', async (c) =>
    c.json(await automationPicks(recordIn(c).id)),
  )
  door.put('/spaces/:id/automations/:name/picks', async (c) => {
    const { by } = await bodyOf(c)
    const { id } = recordIn(c)
    keepBy(id, by)
    return c.json(await automationPicks(id))
  })
  door.post('/spaces/:id/automations/:name/change', async (c) => {
    const body = await bodyOf(c)
    const { id } = recordIn(c)
    // A null takes the kept pick away; a body without one leaves it.
    const by = 'by' in body ? keepBy(id, body.by) : keptBy(id)
    const attach = textsOf(body.files).slice(0, MOST_FILES)
    const { task = null, summary } = await callAutomation(c, 'change', {
      want: textOf(body.want),
      ...(by && { by }),
      ...(attach.length > 0 && { attach }),
    })
    return c.json({ task, summary })
  })

  door.post('/spaces/:id/automations/:name/save', async (c) => {
    const { files = {} } = await bodyOf(c)
    return threadAfter(c, 'save', { files })
  })
  door.post('/spaces/:id/automations/:name/when', async (c) => {
    const { trigger = null } = await bodyOf(c)
    return threadAfter(c, 'when', { trigger })
  })
  door.post('/spaces/:id/automations/:name/values', async (c) => {
    const { values = {} } = await bodyOf(c)
    await callAutomation(c, 'values', { values })
    return c.json(page(idOf(c)))
  })
  door.post('/spaces/:id/automations/:name/:action', async (c) => {
    const action = c.req.param('action')
    if (!ACTIONS.includes(action)) {
      throw missing('There’s no such thing to do to an automation.')
    }
    const { revision, hash } = await bodyOf(c)
    const which = {
      ...(action === 'put-back' && typeof revision === 'number' && { revision }),
      ...(action === 'approve' && hash !== undefined && { hash }),
    }
    const { run = null } = dataOf(await callAutomation(c, action, which))
    return c.json({ ...page(idOf(c)), ...(action === 'run' && { run }) })
  })
}

/** The person has it open, and sees what its row told them. */
function openedThread(c: Context) {
  const thread = threadOf(spaceOf(c), nameOf(c))
  seeCutOff(host(), recordIn(c))
  return thread
}

function recordIn(c: Context) {
  return findRecord(spaceOf(c), nameOf(c))
}

function callAutomation(c: Context, action: string, input: Record<string, unknown>) {
  return press('spaces.automation', { space: idOf(c), name: nameOf(c), action, ...input })
}

/** Its name may be another one afterwards. */
async function threadAfter(c: Context, action: string, input: Record<string, unknown>) {
  const space = spaceOf(c)
  const { automation } = dataOf(await callAutomation(c, action, input))
  return c.json(threadOf(space, textOf(automation)))
}
