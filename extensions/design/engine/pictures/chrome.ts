/** Whether pictures can be taken: there is a Chrome for them. */
export function canPicture(): boolean {
  throw new Error('not here yet')
}

/** Closes the Chrome that takes the pictures; the next picture starts it again. */
export function closeRenderer(): void {
  throw new Error('not here yet')
}
