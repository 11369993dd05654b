import type { PageForm, WebPage } from '../types/calls.ts'
import { tablesOf } from './page-tables.ts'
import { textOf, titleOf } from './page-text.ts'

/** A page whose markup is read for a run. */
export interface ToReader {
  as: Extract<PageForm, 'text' | 'table'>
  url: string
  html: string
}

export type ReadForm = Pick<WebPage, 'title' | 'text' | 'tables'>

export function readForm({ as, url, html }: ToReader): ReadForm {
  return as === 'text' ? textOf(html) : { title: titleOf(html), tables: tablesOf(html, url) }
}
