import { client } from './index.ts'
import type { Params } from './method.ts'
import type { Paged } from './types.ts'

const PAGE = 200

/** The most pages of a walk that looks for something. */
const PAGES = 20

/** Walks through a list of Slack’s, a page at a time. */
export async function* pagesOf<Page extends Paged>(name: string, params: Params, most = PAGES) {
  let cursor: string | undefined
  for (let read = 0; read < most; read++) {
    const page = await client.call<Page>(name, { ...params, limit: PAGE, cursor })
    yield page
    const next = page.response_metadata?.next_cursor
    if (!next || next === cursor) return
    cursor = next
  }
}
