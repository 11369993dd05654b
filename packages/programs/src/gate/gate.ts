import { badInput } from '#packages/contracts'
import { PROGRAM, type ProgramRecord } from '#packages/workflow'
import type { Gate, GateHost } from '../types.ts'
import { approve, putBack } from './approve.ts'
import { forgetLooks, look, trusted } from './look.ts'
import { note } from './note.ts'
import { saveByPerson, saveWorking } from './save.ts'

/**
 * The gate of one app’s programs: they run on their own only as the person approved them. The
 * person and a maker agent change the working files freely; the gate notices every change, and
 * what runs is disarmed until the files are approved again or back as they were.
 */
export function gateOf<Rec extends ProgramRecord>(host: GateHost<Rec>): Gate<Rec> {
  return {
    look: (rec, by, options) => look(host, rec, by, options),
    trusted: (rec, revision) => trusted(host, rec, revision),
    note: (rec, data, line, run) => note(host, rec, data, line, run),
    saveWorking: (rec, change) => saveWorking(host, rec, change),
    saveByPerson: (rec, files) => saveByPerson(host, rec, files),
    approve: (rec, hash) => approve(host, rec, hash),
    putBack: (rec, number) => putBack(host, rec, number),

    setPaused(given, paused) {
      const { rec, gate } = look(host, given)
      if (!paused && gate !== 'approved') {
        throw badInput('It isn’t approved, so there is nothing to start.', {
          fix: 'Approve it first.',
        })
      }
      const stored = host.put({ ...rec, paused })
      if (paused) host.disarm(stored)
      else host.arm(stored)
      return stored
    },

    setValues(given, values) {
      const { rec, files, revision } = look(host, given)
      // A changed program may need a new one, and runs at once when it is approved.
      const params = [revision?.program, files[PROGRAM]].flatMap((program = '') =>
        paramsOf(host, program),
      )
      const unknown = Object.keys(values).filter((name) => !params.includes(name))
      if (unknown.length > 0) {
        throw badInput(
          `“${rec.title}” has no value called ${unknown.join(' or ')}.`,
          params.length > 0
            ? `Its values are ${[...new Set(params)].join(', ')}.`
            : 'It takes no values.',
        )
      }
      return host.put({ ...rec, values: { ...rec.values, ...values } })
    },

    trash(rec) {
      host.disarm(rec)
      forgetLooks(rec.id)
      if (rec.session) host.sessions.update(rec.session, { gone: true })
      return host.put({ ...rec, trashed: host.now() })
    },
  }
}

function paramsOf({ compile }: Pick<GateHost, 'compile'>, program: string): string[] {
  const compiled = program.trim() === '' ? undefined : compile(program)
  return compiled?.ok ? compiled.uses.params : []
}
