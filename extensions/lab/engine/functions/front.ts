import type { FunctionDef } from '#packages/contracts'
import { CARD_FRONTS } from './fronts/cards.ts'
import { DATABASE_FRONTS } from './fronts/databases.ts'
import { DOCUMENT_FRONTS } from './fronts/documents.ts'
import { EXPERIMENT_FRONTS } from './fronts/experiments.ts'
import type { FrontRow } from './fronts/front-row.ts'
import { TOOL_FRONTS } from './fronts/tools.ts'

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

const FRONTS: Record<FrontName, FrontRow> = {
  ...CARD_FRONTS,
  ...DATABASE_FRONTS,
  ...DOCUMENT_FRONTS,
  ...EXPERIMENT_FRONTS,
  ...TOOL_FRONTS,
}

/** The function "lab.<name>". */
export function front(name: FrontName): FunctionDef {
  return { ...FRONTS[name], name: `lab.${name}`, app: 'lab' }
}
