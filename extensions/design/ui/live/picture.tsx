import { useState } from 'react'
import { source } from '#packages/ui'

/** A screen’s picture, or why there is none. It is fetched once it is near. */
export function Picture(props: {
  src?: string
  size?: { w: number; h: number }
  /** Why it couldn’t be drawn. */
  why?: string
  alt?: string
}) {
  const { src, size, why, alt = '' } = props
  const [failed, setFailed] = useState<string>()
  const [there, setThere] = useState<string>()
  const address = source(src)
  const style = size && { aspectRatio: `${size.w} / ${size.h}` }
  if (!address || failed === address) {
    return (
      <span className="design-none" style={style}>
        {why ?? (address ? 'No picture yet' : '')}
      </span>
    )
  }
  return (
    <img
      src={address}
      alt={alt}
      loading="lazy"
      decoding="async"
      draggable={false}
      style={style}
      className={there === address ? undefined : 'design-coming'}
      onLoad={() => setThere(address)}
      onError={() => setFailed(address)}
    />
  )
}
