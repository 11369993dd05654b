import type { LookContext } from '#packages/engine'

/**
 * Lets only the first outside call through, so that a look costs one call for an account whatever
 * its key check would do. `answered` tells whether that one worked.
 */
export function firstCall({ f, sql }: Pick<LookContext, 'f' | 'sql'>) {
  let called = false
  let answered = false

  function first() {
    if (called) throw new Error('Held back: one call per account on a look.')
    called = true
  }

  const guarded: Pick<LookContext, 'f' | 'sql'> = {
    async f(url, init) {
      first()
      const response = await f(url, init)
      answered = response.ok
      return response
    },
    sql:
      sql &&
      (async (link, query) => {
        first()
        const rows = await sql(link, query)
        answered = true
        return rows
      }),
  }
  return { ...guarded, answered: () => answered }
}
