import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { DesignProject } from '../types/project.ts'
import type { OldPage } from '../types/rows.ts'
import { dirOf } from './folders.ts'
import { pageVersionOf } from './rows.ts'

/** The HTML of a page of a design from before: its version’s, else the one beside it. */
export function pageHtml(project: DesignProject, page: OldPage): string | undefined {
  const files = [pageVersionOf(page)?.file, `${page.file}.html`]
  for (const file of files) {
    if (!file) continue
    try {
      return readFileSync(join(dirOf(project), file), 'utf8')
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'ENOENT') throw error
    }
  }
  return undefined
}
