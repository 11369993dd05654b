import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { problemOf } from '#packages/contracts'
import { type Reading, read } from '#packages/ui'
import { changesInbox } from './views.ts'

interface Page {
  /** The cursor of what comes after. */
  next?: string
}

/**
 * A list as far as the person went on in it. All its pages are read anew together, so that what
 * comes in meanwhile neither hides a row nor shows one twice.
 */
export function usePages<View extends Page>(path: string) {
  const [wanted, setWanted] = useState(1)
  const { data, error, refetch } = useQuery({
    queryKey: ['inbox pages', path, wanted],
    queryFn: () => readPages<View>(path, wanted),
    placeholderData: (before, query) => (query?.queryKey[1] === path ? before : undefined),
    meta: { hears: changesInbox },
  })
  const reading: Reading<View[]> = {
    view: data,
    problem: error ? problemOf(error) : undefined,
    again: () => void refetch(),
    show: () => {},
  }
  return { reading, more: () => setWanted(wanted + 1) }
}

async function readPages<View extends Page>(path: string, most: number): Promise<View[]> {
  const pages: View[] = []
  let before: string | undefined
  do {
    const cursor = before ? `before=${encodeURIComponent(before)}&` : ''
    const page = await read<View>(`${path}${path.includes('?') ? '&' : '?'}${cursor}limit=100`)
    pages.push(page)
    before = page.next
  } while (before && pages.length < most)
  return pages
}
