import { useCallback, useMemo, useState } from 'react'
import type { ShownRow } from './shown-row.ts'

/** The rows that the person picked, of those that are still there. */
export function usePicked(rows: readonly ShownRow[]) {
  const [ids, setIds] = useState<ReadonlySet<string>>(new Set())
  const picked = useMemo(() => rows.filter(({ id }) => ids.has(id)), [rows, ids])
  const pick = useCallback((row: ShownRow, on: boolean) => {
    setIds((before) => {
      const after = new Set(before)
      if (on) after.add(row.id)
      else after.delete(row.id)
      return after
    })
  }, [])
  return {
    picked,
    pick,
    all: () => setIds(new Set(rows.map(({ id }) => id))),
    none: () => setIds(new Set()),
  }
}
