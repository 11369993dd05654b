/** A line of a stream: "data:" or nothing, then JSON to its end. */
export function jsonLine(line: string): { lead: string; json: string } | undefined {
  const [lead] = /^\s*(?:data:\s?)?(?=[[{])/.exec(line) ?? []
  return lead === undefined ? undefined : { lead, json: line.slice(lead.length) }
}
