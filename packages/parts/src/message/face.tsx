import { useState } from 'react'
import { source } from '#packages/ui'

/** Somebody’s picture; until there is one, the first letter of their name. */
export function Face({ name, pic, size = 24 }: { name: string; pic?: string; size?: number }) {
  const [missing, setMissing] = useState<string>()
  const address = pic === missing ? undefined : source(pic)
  const [letter = ''] = name.replace(/^[^\p{L}\p{N}]+/u, '')
  const place = { width: size, height: size, fontSize: size * 0.42 }
  return (
    <span className="p-face" style={place} title={name} aria-hidden>
      {address ? (
        <img src={address} alt="" loading="lazy" onError={() => setMissing(pic)} />
      ) : (
        letter.toUpperCase()
      )}
    </span>
  )
}

/** Several people behind one thing, each over the one before. */
export function Faces(props: { people: readonly { name: string; pic?: string }[]; size?: number }) {
  return (
    <span className="p-faces">
      {props.people.map(({ name, pic }, at) => (
        <Face key={`${at} ${name}`} name={name} pic={pic} size={props.size} />
      ))}
    </span>
  )
}
