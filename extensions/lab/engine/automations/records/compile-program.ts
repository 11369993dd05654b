import type { ProgramTrigger } from '#packages/programs'
import { notBuilt } from '../../not-built.ts'
import type { CompiledAutomation } from '../../types/automations.ts'

/** Compiles a program against the functions and events of this moment. Never throws. */
export function compileProgram(source: string): CompiledAutomation {
  return notBuilt('compiling an automation', source)
}

/** The functions that the Lab’s automations may call, by their names. */
export function offeredFunctions(): string[] {
  return notBuilt('what automations may call')
}

/** "When a file added in Documents, in Documents › incoming", a clock in words, or "Not said yet". */
export function listensWords(trigger: ProgramTrigger | null): string {
  return notBuilt('what an automation listens to', trigger)
}
