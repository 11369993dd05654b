export function headersBy(headers: HeadersInit, swap: (value: string) => string): Headers {
  const swapped = new Headers()
  for (const [name, value] of new Headers(headers)) swapped.append(name, swap(value))
  return swapped
}
