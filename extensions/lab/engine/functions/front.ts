import type { FunctionDef } from '#packages/contracts'
import { notBuilt } from '../not-built.ts'

/** The functions that only hand their input to one operation. */
export type FrontName =
  | 'add_document'
  | 'add_drawer'
  | 'add_tool'
  | 'change_experiment'
  | 'change_setting'
  | 'change_tool_way'
  | 'get_playground'
  | 'make_document'
  | 'make_file'
  | 'make_fork'
  | 'read_answer'
  | 'read_environment'
  | 'read_file'
  | 'read_migrations'
  | 'read_schema'
  | 'read_table'
  | 'remove_playground'
  | 'remove_tool'
  | 'save_answer'
  | 'save_blocks'

/** The function "lab.<name>". */
export function front(name: FrontName): FunctionDef {
  return notBuilt('a function of the Lab', name)
}
