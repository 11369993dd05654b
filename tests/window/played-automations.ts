import { readFileSync, writeFileSync } from 'node:fs'
import type { WindowEngine } from './window-engine.ts'

interface SetUp {
  task: string
  /** In a space. */
  name: string
  /** In the Inbox. */
  id: string
}

interface Shown {
  automation: { hash: string }
  runs: { state: string }[]
}

/** Has one automation written in a space and one in the Inbox. Both are approved, and ran once. */
export async function playAutomations(
  { ask, when }: WindowEngine,
  space: string,
  messages: string,
) {
  async function setUp(path: string, want: string) {
    const begun = await ask<SetUp>(`POST ${path}/set-up`, { want })
    await when<{ state: string }>(`/tasks/${begun.task}`, ({ state }) => state !== 'working')
    return begun
  }
  async function approve(path: string) {
    const { automation } = await ask<Shown>(`GET ${path}`)
    await ask(`POST ${path}/approve`, { hash: automation.hash })
  }

  const [inSpace, inInbox] = [`/spaces/${space}/automations`, '/inbox/automations']
  const [{ name: tea }, { id: website }] = await Promise.all([
    setUp(inSpace, 'Name a tea each morning'),
    setUp(inInbox, 'Gather what #web says of the page'),
  ])
  await approve(`${inSpace}/${tea}`)
  await ask(`POST ${inSpace}/${tea}/run`)

  await approve(`${inInbox}/${website}`)
  await ask(`POST ${inInbox}/${website}/on`)
  const { items, ...others } = JSON.parse(readFileSync(messages, 'utf8'))
  const late = { ...items[0], id: 'page-3', text: 'It is still the old page.', at: Date.now() }
  writeFileSync(messages, JSON.stringify({ ...others, items: [...items, late] }))
  await ask('POST /inbox/look')
  await when<Shown>(`${inInbox}/${website}`, ({ runs }) => runs[0] && runs[0].state !== 'running')
  return { tea, website }
}
