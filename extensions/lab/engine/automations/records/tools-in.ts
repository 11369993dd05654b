import { notBuilt } from '../../not-built.ts'

/** The tools that a program’s calls name, each once; "documents" for what writes there. */
export function toolsIn(program: string): string[] {
  return notBuilt('the tools of a program', program)
}

/** "DuckDB" */
export function toolWords(id: string): string {
  return notBuilt('a tool in words', id)
}

/** A logo’s name. */
export function markOfTool(id: string): string | null {
  return notBuilt('a tool’s logo', id)
}
