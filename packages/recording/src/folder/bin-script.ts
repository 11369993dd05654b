import { notBuilt } from '../not-built.ts'

/** The wrapper program’s file. */
export function helperProgram(): string {
  return notBuilt('helperProgram')
}

/** A shell script that stands in a helper’s place; `config` is the path of its `WrapperConfig`. */
export function binScript(mode: 'record' | 'play', config: string): string {
  return notBuilt('binScript', mode, config)
}
