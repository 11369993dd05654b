/** A line of a stream: "data:" or nothing, then JSON to its end. */
export function jsonLine(line: string): { lead: string; json: string } | undefined {
  const [, lead = '', json] = /^(\s*(?:data:\s?)?)([[{].*)$/s.exec(line) ?? []
  return json === undefined ? undefined : { lead, json }
}
