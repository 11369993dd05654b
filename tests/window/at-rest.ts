import type { Page } from 'playwright-core'

/** Resolves once all is read and nothing has changed on the page for a moment, or when it never stops. */
export function atRest(page: Page) {
  return page.evaluate(async () => {
    const late = performance.now() + 5_000
    let changed = performance.now()
    const watch = new MutationObserver(() => {
      changed = performance.now()
    })
    const everything = { subtree: true, childList: true, attributes: true, characterData: true }
    watch.observe(document, everything)
    while (performance.now() < Math.min(changed + 400, late)) {
      await new Promise((next) => setTimeout(next, 50))
      if (document.querySelector('.k-loading.late')) changed = performance.now()
    }
    await document.fonts.ready
    watch.disconnect()
  })
}
