import type { PageForm, WebPage } from '../types/calls.ts'
import { pageTables } from './page-tables.ts'
import { pageTitle, pageWords } from './page-text.ts'

/** A page whose markup is read for a run. */
export interface ToReader {
  as: Extract<PageForm, 'text' | 'table'>
  url: string
  html: string
}

export type ReadForm = Pick<WebPage, 'title' | 'text' | 'tables'>

export function readForm({ as, url, html }: ToReader): ReadForm {
  return as === 'text' ? pageWords(html) : { title: pageTitle(html), tables: pageTables(html, url) }
}
