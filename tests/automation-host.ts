import type { TestContext } from 'node:test'
import { defineAgent } from '#packages/agent'
import { inEngine } from '#packages/engine'
import { MODEL, testApp } from '#packages/engine/test-app.ts'
import {
  type Approval,
  type AutomationRun,
  beginTurn,
  CHECK_LIMIT,
  checkLineOf,
  directivesFrame,
  endTurn,
  gateOf,
  guardRecord,
  language,
  languageFile,
  PROGRAM,
  type ProgramRecord,
  type ProgramWork,
  programTools,
  runViewOf,
  writeRun,
} from '#packages/programs'
import { diskFiles } from '#packages/store'
import { scratchHome } from './scratch-home.ts'

/**
 * An app that keeps one automation: it has an agent write it, and runs it while it is as the person
 * approved it. `told` has what the automation notified the person of.
 */
export async function automationHost(t: TestContext) {
  const home = scratchHome()
  const app = await testApp(t, undefined, { home })
  const { e } = app
  const folder = diskFiles(`${home}/report`)
  const approvals = new Map<string, Approval>()
  const told: string[] = []
  const host = { armed: false }
  let record: ProgramRecord = {
    id: 'au-1',
    title: 'New automation',
    about: '',
    approved: null,
    trigger: null,
    changes: 0,
    values: {},
    paused: false,
    session: 'report-1',
  }
  const { compile, reference, run: runProgram } = language(e)
  const gate = gateOf({
    files: () => folder,
    get: () => record,
    put(rec) {
      record = rec
      folder.writeJson('automation.json', rec)
      return rec
    },
    approvals,
    compile,
    arm() {
      host.armed = true
    },
    disarm() {
      host.armed = false
    },
    changed() {},
    sessions: e.sessions,
    now: e.store.now,
  })

  /** Runs the approved program as its trigger does; with a parent, the one that is written as a try. */
  async function run(parent?: string): Promise<AutomationRun> {
    const check = parent !== undefined
    const { files: written, revision } = gate.look(record)
    if (!check && !(host.armed && revision)) throw new Error('it isn’t approved')
    const files =
      check || !revision ? written : { ...revision.scripts, [PROGRAM]: revision.program }
    const { id, started } = e.runs.start({
      app: 'lab',
      function: 'lab.run',
      origin: 'schedule',
      what: 'Report',
      ...(check && { parent }),
    })
    const begun: AutomationRun = {
      id,
      automation: 'report',
      revision: check ? null : record.approved,
      check,
      by: check ? 'agent' : 'trigger',
      items: 0,
      started,
      finished: null,
      ms: 0,
      state: 'running',
      cost: 0,
      result: null,
      held: [],
      made: [],
      nodes: [],
      trace: [],
    }
    writeRun(folder, begun)
    const ran = await runProgram(files[PROGRAM] ?? '', {
      caller: { space: 'lab', automation: { id: record.id, name: 'report' }, run: id },
      folder: folder.root,
      files,
      ...(check && { check, limit: CHECK_LIMIT }),
      outlets: { notify: async ({ line }) => ({ line, open: `#/told/${told.push(line)}` }) },
    })
    e.runs.end(id, ran.state === 'done' ? 'worked' : ran.state)
    const { state, reason, cost, result, held, line, nodes, trace } = ran
    const finished = e.store.now()
    const ended = { state, reason, cost, result, held, line, nodes, trace, finished }
    const file: AutomationRun = { ...begun, ...ended, ms: finished - started }
    writeRun(folder, file)
    return file
  }

  const work: ProgramWork = {
    program: () => folder.readBytes(PROGRAM)?.toString() ?? '',
    compile,
    starts: () => 'by hand only',
    save({ program, ...named }) {
      const files = program === undefined ? {} : { files: { [PROGRAM]: program } }
      const { looked, compiled } = gate.saveWorking(record, { ...named, ...files, by: 'agent' })
      return { title: looked.rec.title, changed: looked.changed, compiled }
    },
    async check(parent) {
      const tried = await run(parent)
      const words = { head: 'Ran it once', parts: () => [], nothing: 'it would change nothing' }
      return { line: checkLineOf(tried, words), run: runViewOf(e, tried) }
    },
    now() {},
    saved() {},
  }
  const maker = defineAgent({
    name: 'maker',
    owner: 'lab',
    role: 'maker',
    runners: ['builtin'],
    session: 'automation',
    directives: () =>
      directivesFrame({ intro: 'You write automations.', about: '', rules: '', lines: [] }),
    empty: undefined,
    tools: Object.values(programTools(() => work)),
    allow: [],
    writes: ['the automation’s folder'],
    hooks: { beforeCall: guardRecord('automation.json', () => folder.root) },
  })

  /** Has the agent work on the person’s words. */
  async function say(text: string): Promise<void> {
    const { id } = e.runs.start({ app: 'lab', function: 'lab.make', origin: 'button', what: text })
    const removeLanguage = languageFile(folder, 'Be brief.', reference())
    beginTurn(record.id)
    const by = { model: MODEL }
    const input = { run: id, session: 'report-1', text, by, state: undefined }
    await e.agents.turn(maker, { ...input, folders: [folder.root] })
    removeLanguage()
    gate.look(record, 'agent')
    endTurn(record.id)
    e.runs.end(id, 'worked')
  }

  return {
    ...app,
    folder,
    told,
    say: (text: string) => inEngine(e, () => say(text)),
    run: () => inEngine(e, () => run()),
    approve: () => inEngine(e, () => gate.approve(record)),
    edit: (program: string) => inEngine(e, () => gate.saveByPerson(record, { [PROGRAM]: program })),
  }
}
