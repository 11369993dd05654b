import { useQuery } from '@tanstack/react-query'
import { useMemo, useState } from 'react'
import { problemOf } from '#packages/contracts'
import { type Reading, read, useRead } from '#packages/ui'
import { firstPage } from './first-page.ts'
import { lastPages, rememberPages } from './last-list.ts'
import { changesInbox } from './views.ts'

interface Page {
  /** The cursor of what comes after. */
  next?: string
}

/**
 * A list as far as the person went on in it. The later pages follow the end of the first as it is
 * now, so that what comes in meanwhile neither hides a row nor shows one twice.
 */
export function usePages<View extends Page>(path: string) {
  const [wanted, setWanted] = useState(() => lastPages(path))
  const first = useRead<View>(firstPage(path), changesInbox)
  const next = first.view?.next
  const { data: later, error } = useQuery({
    queryKey: ['inbox pages', path, wanted, next],
    queryFn: () => pagesAfter<View>(path, next, wanted),
    enabled: wanted > 0 && first.view !== undefined,
    placeholderData: (before, query) => (query?.queryKey[1] === path ? before : undefined),
    meta: { hears: changesInbox },
  })
  const view = useMemo(
    () => first.view && [first.view, ...(wanted > 0 ? (later ?? []) : [])],
    [first.view, later, wanted],
  )
  const reading: Reading<View[]> = {
    view,
    problem: first.problem ?? (error ? problemOf(error) : undefined),
    again: first.again,
    show: () => {},
  }
  function more() {
    setWanted(wanted + 1)
    rememberPages(path, wanted + 1)
  }
  return { reading, more }
}

async function pagesAfter<View extends Page>(
  path: string,
  cursor: string | undefined,
  most: number,
) {
  const pages: View[] = []
  let before = cursor
  while (before && pages.length < most) {
    const start = `${path}${path.includes('?') ? '&' : '?'}limit=100`
    const page = await read<View>(`${start}&before=${encodeURIComponent(before)}`)
    pages.push(page)
    before = page.next
  }
  return pages
}
