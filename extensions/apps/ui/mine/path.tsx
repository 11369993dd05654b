import { Fragment } from 'react'

/** A path on this computer. A long one breaks between its names. */
export function Path({ path }: { path: string }) {
  return path.split(/(?<=[/\\])/).map((name, at) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: two may have the same name
    <Fragment key={at}>
      {name}
      <wbr />
    </Fragment>
  ))
}
