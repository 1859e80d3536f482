/** Runs work as it comes, so many pieces at the same time; the others wait. */
export function porTurnos(
  aLaVez: number,
): <Resultado>(trabajo: () => Promise<Resultado>) => Promise<Resultado> {
  const esperan: (() => void)[] = []
  let libres = aLaVez
  return async (trabajo) => {
    if (libres > 0) libres--
    else await new Promise<void>((pasar) => esperan.push(pasar))
    try {
      return await trabajo()
    } finally {
      const siguiente = esperan.shift()
      if (siguiente) siguiente()
      else libres++
    }
  }
}
