import { existsSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { present } from '#packages/contracts'
import { lab } from '../state/lab.ts'
import type { FencedProgram, Program } from '../types/bench.ts'
import { ownVariables } from './own-variables.ts'
import { reachOf } from './reach.ts'
import { fenceOf, wallFor } from './wall.ts'
import { wayOut } from './way-out.ts'

/** The program of an experiment’s Python card, behind the same wall as a run. */
export async function fenceCard(
  experiment: string,
  pile: string,
  program: Program,
): Promise<FencedProgram> {
  const { cmd, args, env } = program
  if (lab().options.sandbox === false) {
    return present({ ...program, reach: reachOf(pile), close: async () => {} })
  }
  const venv = dirname(dirname(cmd))
  const wall = wallFor(experiment, pile, existsSync(join(venv, 'pyvenv.cfg')) ? [venv] : [])
  const out = await wayOut(pile)
  try {
    return present({
      ...(await fenceOf(cmd, args, wall, { hosts: out.hosts, pipe: false })),
      env: { ...env, ...ownVariables(wall), ...out.env },
      reach: wall.reach,
      close: out.close,
    })
  } catch (error) {
    await out.close()
    throw error
  }
}
