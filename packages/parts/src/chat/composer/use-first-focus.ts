import { type RefObject, useLayoutEffect } from 'react'

/** On the Stage the words can begin at once, unless somebody walks the window by keyboard. */
export function useFirstFocus(field: RefObject<HTMLTextAreaElement | null>) {
  useLayoutEffect(() => {
    const isOnStage = field.current?.closest('main')
    if (isOnStage && !document.activeElement?.matches(':focus-visible')) {
      field.current?.focus({ preventScroll: true })
    }
  }, [field])
}
