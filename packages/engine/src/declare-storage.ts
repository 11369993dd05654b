import type { Store } from '#packages/store'
import type { Engine } from './types/engine.ts'

/** Opens what apps keep. The log is told of indexes made anew, and of tables that nobody owns. */
export function declareStorage(store: Store, log: Engine['log']): Engine['declare'] {
  /** How many of the store’s rebuilds the log has told. */
  let told = 0
  return (...declarations) => {
    for (const declaration of declarations) store.open(declaration)
    for (const { owner, why, rows, ms, failed } of store.rebuilt.slice(told)) {
      log(
        failed === undefined
          ? `store: the index of ${owner} was rebuilt from its files (${why}): ${rows} rows in ${ms} ms`
          : `store: the index of ${owner} couldn’t be rebuilt from its files (${why}), which stay as they are: ${failed}`,
      )
    }
    told = store.rebuilt.length
    for (const problem of store.verify()) log(`store: ${problem}`)
  }
}
