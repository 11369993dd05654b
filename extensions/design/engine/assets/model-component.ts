import { readFileSync } from 'node:fs'
import { assetPath } from '#packages/store'

const HEAD = `// A 3D model, live, as the design draws it with its model-3d element. In that one’s place:
//   <Model3D src="/models/cup.glb" lights={{ preset: 'soft' }} style={{ height: 360 }} />
// It needs three.js at version 0.186.1 and its types: npm install three@0.186.1 @types/three
import { type CSSProperties, useEffect, useRef } from 'react'
`

const COMPONENT = `
interface Model3DProps {
  /** The address of a GLB file. */
  src: string
  lights?: ModelLights
  turn?: boolean
  alt?: string
  style?: CSSProperties
  className?: string
}

export function Model3D(props: Model3DProps) {
  const { src, lights = {}, turn = true, alt = '3D model', style, className } = props
  const box = useRef<HTMLDivElement>(null)
  const lit = JSON.stringify(lights)

  useEffect(() => {
    let view: ReturnType<typeof modelView> | undefined
    try {
      view = box.current ? modelView(box.current, JSON.parse(lit), { turn }) : undefined
      view?.load(src).catch((error) => console.error(src, error))
    } catch (error) {
      // A browser without WebGL shows an empty box.
      console.error(error)
    }
    return () => view?.end()
  }, [src, lit, turn])

  const shape = { position: 'relative', width: '100%', aspectRatio: '4 / 3', overflow: 'hidden' } as const
  return (
    <div ref={box} role="img" aria-label={alt} className={className} style={{ ...shape, ...style }} />
  )
}
`

/** The React component that shows a model outside of Design as Design’s own pages do. */
export function modelComponent(): string {
  const view = readFileSync(assetPath('packages/parts/src/threed/model-view.ts'), 'utf8')
  return HEAD + view.replace('export function modelView', 'function modelView') + COMPONENT
}
