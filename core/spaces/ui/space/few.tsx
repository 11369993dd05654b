import { type ReactNode, useState } from 'react'
import { Btn } from '#packages/ui'

const FIRST = 8

/** The first of many, and the rest when the person asks for them. */
export function Few<Item>(props: {
  all: readonly Item[]
  children(few: readonly Item[]): ReactNode
}) {
  const { all, children } = props
  const [isOpen, setOpen] = useState(false)
  // A press that uncovers a single row isn’t worth its place.
  const isWhole = isOpen || all.length <= FIRST + 1
  return (
    <>
      {children(isWhole ? all : all.slice(0, FIRST))}
      {!isWhole && (
        <Btn kind="quiet sm" onClick={() => setOpen(true)}>
          {`Show all ${all.length}`}
        </Btn>
      )}
    </>
  )
}
