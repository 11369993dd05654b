import type { ReactNode } from 'react'
import { source } from '../../api/door.ts'
import { PlaceLink } from '../place-link.tsx'
import { isDoorPicture, linkTarget } from './link-target.ts'

/** A link of a text. One that leads nowhere is told beside its words. */
export function Link({ href, children }: { href: string; children: ReactNode }) {
  const target = linkTarget(href)
  if (!target) {
    return (
      <>
        {children}
        {href && children !== href && ` (${href})`}
      </>
    )
  }
  if ('address' in target) {
    return (
      <a href={target.address} title={target.address} target="_blank" rel="noreferrer">
        {children}
      </a>
    )
  }
  return <PlaceLink to={target.place}>{children}</PlaceLink>
}

/**
 * A picture of a text. Only the door’s are loaded: to anybody else, asking for one would tell that
 * the text was read, and whatever stands in its address.
 */
export function Picture({ href, name }: { href: string; name: string }) {
  const address = isDoorPicture(href) && source(href)
  if (address) return <img src={address} alt={name} loading="lazy" />
  return <Link href={href}>{name || href}</Link>
}
