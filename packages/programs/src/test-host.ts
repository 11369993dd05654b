import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { TestContext } from 'node:test'
import { engine, inEngine } from '#packages/engine'
import { diskFiles } from '#packages/store'
import type { ProgramRecord } from '#packages/workflow'
import { gateOf } from './gate/gate.ts'
import { language } from './language/language.ts'
import type { Approval, AutomationRun, GateHost } from './types.ts'

/** An app with one automation in a folder on the disk; `told` has what the gate asked of it. */
export function testHost(t: TestContext) {
  const e = engine({ memory: true, quiet: true, env: {} })
  const root = mkdtempSync(join(tmpdir(), 'programs-'))
  t.after(() => {
    e.close()
    rmSync(root, { recursive: true })
  })

  const folder = diskFiles(join(root, 'report'))
  const approvals = new Map<string, Approval>()
  const told: string[] = []
  let record: ProgramRecord = {
    id: 'au-1',
    title: 'Report',
    about: '',
    approved: null,
    trigger: null,
    changes: 0,
    values: {},
    paused: false,
    session: 'report-1',
  }
  const { compile } = language(e)
  const host: GateHost = {
    files: () => folder,
    put(rec) {
      record = rec
      return rec
    },
    get: () => record,
    approvals,
    compile: (source) => compile(source, { out: 'optional' }),
    arm: () => told.push('arm'),
    disarm: () => told.push('disarm'),
    changed: () => told.push('changed'),
    sessions: e.sessions,
    now: () => 1_000,
  }
  return {
    e,
    folder,
    host,
    gate: gateOf(host),
    told,
    /** The automation as it is stored now. */
    rec: () => record,
    write: (path: string, text: string) => folder.writeBytes(path, text),
    /** The lines of the thread so far. */
    lines: () => e.sessions.of('report-1').map((entry) => ('shown' in entry ? entry.shown : '')),
    /** Runs a test’s body with the engine in hand. */
    within: <T>(work: () => T) => inEngine(e, work),
  }
}

/** A run’s file, as it is at the start unless the test says more. */
export function automationRun(
  id: string,
  started: number,
  more: Partial<AutomationRun> = {},
): AutomationRun {
  return {
    id,
    automation: 'report',
    revision: 1,
    check: false,
    by: 'trigger',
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
    ...more,
  }
}
