import { perEngine } from '#packages/engine'
import { type MakerTurns, makerTurns } from '#packages/programs'
import { RULES } from '../../../agent/automations/directives.ts'
import { maker as agent } from '../../../agent/automations/maker.ts'
import type { LabAutomation, LabMakerState } from '../../types/automations.ts'
import { checkFoot, checkRun } from '../acting/check-run.ts'
import { automationLink } from '../acting/outlets.ts'
import { automationRunView } from '../acting/run-view.ts'
import { host } from '../host.ts'
import { AUTOMATION } from '../own-run.ts'
import { compileProgram, listensWords } from '../records/compile-program.ts'
import { handbackOf } from './handback-of.ts'
import { makerState } from './maker-state.ts'

/** The maker’s turns: it writes the automations from the person’s words. */
export const maker: () => MakerTurns<LabAutomation> = perEngine(() =>
  makerTurns<LabAutomation, LabMakerState>(host(), {
    name: 'The maker',
    failed: 'lab: the maker failed',
    fn: AUTOMATION,
    rules: RULES,
    answers: true,
    task: ({ id }) => ({ open: automationLink(id) }),
    tools: ({ id }) => ({
      compile: compileProgram,
      starts: listensWords,
      async check(parent) {
        const { run, line } = await checkRun(id, { parent })
        // Of a check that failed both are the same.
        const lines = new Set([line, checkFoot(run)])
        return { line: [...lines].join('\n'), run: automationRunView(id, run, { steps: true }) }
      },
    }),
    turn: (record) => ({ agent, state: makerState(record) }),
    handback: handbackOf,
  }),
)
