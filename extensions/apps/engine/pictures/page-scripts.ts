/*
 * What runs in a photographed page, which is sent the text of these functions: they may use nothing
 * that stands outside them.
 */

/** Resolves once the page is drawn, or has had its time. */
async function pageLoaded(mostMs: number) {
  async function drawn() {
    await document.fonts.ready
    const loading = [...document.images].filter((image) => !image.complete)
    await Promise.all(
      loading.map((image) => {
        const { promise, resolve } = Promise.withResolvers<unknown>()
        image.addEventListener('load', resolve)
        image.addEventListener('error', resolve)
        return promise
      }),
    )
    await (globalThis as { __lookReady?: Promise<void> }).__lookReady
  }
  // An image further down may never be loaded.
  await Promise.race([drawn(), new Promise((resolve) => setTimeout(resolve, mostMs))])
}

/** A text that changes when what the page shows does. */
function samplePage(): string {
  const small = document.createElement('canvas')
  small.width = 16
  small.height = 16
  const pen = small.getContext('2d', { willReadFrequently: true })

  function hashOf(canvas: HTMLCanvasElement) {
    try {
      if (!pen) return -1
      pen.clearRect(0, 0, 16, 16)
      pen.drawImage(canvas, 0, 0, 16, 16)
      return pen.getImageData(0, 0, 16, 16).data.reduce((hash, byte) => (hash * 31 + byte) | 0, 0)
    } catch {
      return -1
    }
  }

  const { scrollHeight, scrollWidth } = document.documentElement
  return [
    scrollHeight,
    scrollWidth,
    document.querySelectorAll('*').length,
    // biome-ignore lint/performance/useDomNodeTextContent: hidden text isn’t on the picture
    document.querySelector('body')?.innerText.length ?? 0,
    ...[...document.querySelectorAll('canvas')].map(
      (canvas) => `${canvas.width}x${canvas.height}:${hashOf(canvas)}`,
    ),
  ].join('|')
}

export const loadedIn = (mostMs: number) => `(${pageLoaded})(${mostMs})`
export const SAMPLE = `(${samplePage})()`
