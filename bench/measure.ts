/** Stands where a test would: what a benchmark starts it also ends. */
export const bench = { after: () => {} }

/** Prints one figure under its name. */
export function print(name: string, figure: number, unit = 'ms') {
  const digits = figure < 10 ? 2 : figure < 100 ? 1 : 0
  console.log(`${name.padEnd(64)} ${figure.toFixed(digits).padStart(9)} ${unit}`)
}

/** The median time of a step in milliseconds, after a few rounds to warm up. */
export async function median(step: (round: number) => unknown, rounds = 30) {
  const times: number[] = []
  for (let round = -3; round < rounds; round++) {
    const from = performance.now()
    await step(round)
    if (round >= 0) times.push(performance.now() - from)
  }
  return times.sort((a, b) => a - b)[Math.floor(times.length / 2)] ?? 0
}
