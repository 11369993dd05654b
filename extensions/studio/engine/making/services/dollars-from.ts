/** What a service says that it charged; undefined for what can be no charge. */
export function dollarsFrom(value: unknown): number | undefined {
  return typeof value === 'number' && value >= 0 && Number.isFinite(value) ? value : undefined
}
