import { useState } from 'react'
import { Dialog, source } from '#packages/ui'

/** A picture of an extension’s screen. A press shows it in full size. */
export function Shot({ picture, name }: { picture: string; name: string }) {
  const [isWhole, setWhole] = useState(false)
  const src = source(picture)
  const alt = `The screen of ${name}`
  return (
    <>
      <button type="button" className="apps-shot" onClick={() => setWhole(true)}>
        <img src={src} alt={alt} width={1100} height={700} />
      </button>
      {isWhole && (
        <Dialog title={alt} wide onClose={() => setWhole(false)}>
          <img className="apps-whole" src={src} alt={alt} width={1100} height={700} />
        </Dialog>
      )}
    </>
  )
}
