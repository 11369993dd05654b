import { notBuilt } from '../../not-built.ts'
import type { HtmlTable, ImportedNotebook, NotebookAsk } from '../../types/share.ts'

/** Makes an experiment of a Jupyter notebook, and runs nothing. Throws 400. */
export async function importNotebook(ask: NotebookAsk): Promise<ImportedNotebook> {
  return notBuilt('importing a notebook', ask)
}

/** The first table of an HTML text. */
export function tableOfHtml(html: string): HtmlTable | undefined {
  return notBuilt('a table of a notebook', html)
}
