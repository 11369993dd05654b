/**
 * What a button does, while it can be pressed. One that can’t is still a stop: a disabled button
 * would lose the focus of whoever pressed it by keyboard, each time that it works.
 */
export function whenOn<Does extends object>(on: boolean, does: Does) {
  return on ? does : { 'aria-disabled': true }
}
