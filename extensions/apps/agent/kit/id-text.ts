import { KEPT_IDS } from '#packages/engine'

/** Which ids an extension can have, and when it can stand on the rail. */
export function idText(): string {
  return [
    'Its id is lower-case letters and digits, a letter first: `grocerylist`, never `grocery-list`. Only such an id can be pinned to the rail.',
    `It can’t be one that the engine keeps (${KEPT_IDS.join(', ')}), nor that of one of the engine’s own extensions: \`apps.list\` names them.`,
    'Once it is on, reads and has a screen (`ui/index.tsx`), the person can pin it to the rail. Its screen opens there like any extension’s.',
  ].join(' ')
}
