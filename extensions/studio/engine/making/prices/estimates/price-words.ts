/** Dollars for one unit, however few: "$0.04", "$2.50e−7". */
export function rate(usd: number): string {
  if (usd === 0) return '$0'
  if (usd < 0.001) return `$${usd.toExponential(2).replace('-', '−')}`
  return `$${Number(usd.toPrecision(4))}`
}

/** A number of tokens: "850", "4.1K", "1.2M". */
export function kTokens(tokens: number): string {
  if (tokens >= 1e6) return `${(tokens / 1e6).toFixed(1)}M`
  return tokens >= 1000 ? `${(tokens / 1000).toFixed(1)}K` : String(Math.round(tokens))
}
