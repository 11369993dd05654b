import type { HostRequest } from '#packages/engine'
import { notBuilt } from '../not-built.ts'
import type { EngineProcess } from '../platform/types.ts'
import type { Shell } from '../shell.ts'

/** A request as it comes from an engine, which may be a newer one: its kind isn’t always known. */
export type AskedOfHost = Pick<HostRequest, 'id'> & { kind: string; body?: unknown }

/** Does what an engine asks of the shell, and answers on that engine’s port. It never throws. */
export function answerHost(shell: Shell, process: EngineProcess, request: AskedOfHost): void {
  notBuilt('answerHost', shell, process, request)
}
