/**
 * What waits for the person, at the rail’s foot: how many, opened by a press. A new ask whose card
 * isn’t on screen shows itself over the Stage.
 */
export function Asks() {
  return null
}
