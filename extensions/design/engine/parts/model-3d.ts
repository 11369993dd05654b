/*
 * Runs in a design’s pages: draws each <model-3d src="./assets/cup.glb">. In a live page it turns
 * and can be turned; in one that is pictured it becomes a picture, and `__model3d.ready` tells when.
 */
import { type ModelLights, modelView } from '#packages/parts/src/threed/model-view.ts'

type ModelView = ReturnType<typeof modelView>

/** What the page says of its models. */
export interface ModelsTold {
  /** Whether each is drawn once, as a picture. */
  still: boolean
  /** Whether the page is printed, which happens as soon as it has loaded. */
  print?: boolean
  /** By the names of the models’ files. */
  lights: Record<string, ModelLights>
}

declare global {
  interface Window {
    __MODEL3D: ModelsTold
    __model3d?: { ready: Promise<unknown> }
  }
}

const { still, print, lights } = window.__MODEL3D

/** Later ones keep the still picture that the page has of them. */
const DRAWN_WITHIN_MS = print ? 12_000 : 20_000

class Model3D extends HTMLElement {
  static observedAttributes = ['src']
  #src: string | null = null
  #end = () => {}

  connectedCallback() {
    this.#follow()
  }
  disconnectedCallback() {
    this.#follow()
  }
  attributeChangedCallback() {
    this.#follow()
  }

  #follow() {
    const src = this.isConnected ? this.getAttribute('src') : null
    if (src === this.#src) return
    this.#src = src
    this.#end()
    this.#end = () => {}
    if (!src) return

    const view = modelView(this, lightsOf(src), { turn: true })
    this.#end = view.end
    loadInto(view, src).catch((error) => console.error(`${src} isn’t shown:`, error))
  }
}

/**
 * One after another, on one stage for all that are lit alike: a page has few WebGL contexts, and
 * each takes a second to light where no graphics card helps.
 */
async function drawStills() {
  const stage = document.createElement('div')
  stage.style.cssText = 'position:fixed;visibility:hidden'
  document.body.append(stage)
  const views = new Map<string, ModelView>()

  for (const box of document.querySelectorAll<HTMLElement>('model-3d[src]')) {
    const src = box.getAttribute('src') ?? ''
    const lights = lightsOf(src)
    const key = JSON.stringify(lights)
    stage.style.width = `${box.clientWidth}px`
    stage.style.height = `${box.clientHeight}px`
    try {
      const view = views.get(key) ?? modelView(stage, lights, { live: false })
      views.set(key, view)
      await loadInto(view, src)
      await drawStill(box, view)
    } catch (error) {
      console.error(`${src} isn’t drawn:`, error)
    }
  }
  for (const view of views.values()) view.end()
  stage.remove()
}

async function drawStill(box: HTMLElement, view: ModelView) {
  view.draw()
  const picture = new Image()
  picture.src = view.canvas.toDataURL()
  await picture.decode()
  box.querySelector(':scope > img')?.remove()
  box.prepend(picture)
}

function lightsOf(src: string): ModelLights {
  const file = new URL(src, document.baseURI).pathname.split('/').pop() ?? ''
  return lights[file] ?? {}
}

/** A page on disk can’t `fetch` the files beside it, as three.js would. */
async function loadInto(view: ModelView, src: string) {
  const file = await new Promise<Blob>((resolve, reject) => {
    const request = new XMLHttpRequest()
    request.open('GET', src)
    request.responseType = 'blob'
    request.onload = () => resolve(request.response)
    request.onerror = reject
    request.send()
  })
  const address = URL.createObjectURL(file)
  try {
    await view.load(address)
  } finally {
    URL.revokeObjectURL(address)
  }
}

/** A page isn’t loaded while a frame in it is still being written. */
function loadAfter(ready: Promise<unknown>) {
  const frame = document.createElement('iframe')
  frame.hidden = true
  document.body.append(frame)
  frame.contentDocument?.open()
  const end = () => {
    frame.contentDocument?.close()
    frame.remove()
  }
  ready.then(end, end)
}

if (still) {
  const late = new Promise((resolve) => setTimeout(resolve, DRAWN_WITHIN_MS))
  const ready = Promise.race([drawStills(), late])
  window.__model3d = { ready }
  if (print) loadAfter(ready)
} else customElements.define('model-3d', Model3D)
