import { createContext, type ReactNode, useContext } from 'react'
import { createPortal } from 'react-dom'

/** The Stage’s head, once it is there; null where a screen is shown within another. */
export const HeadPlace = createContext<HTMLElement | null>(null)

/**
 * What a screen puts at the Stage’s head: the name of what is open, and quiet facts or presses at
 * the end of the line. `<Head title={chat.title}>{usd(chat.cost)}</Head>`
 */
export function Head({ title, children }: { title: string; children?: ReactNode }) {
  const place = useContext(HeadPlace)
  if (!place) return null
  return createPortal(
    <>
      <h2>{title}</h2>
      {children && <div className="w-head-end">{children}</div>}
    </>,
    place,
  )
}
