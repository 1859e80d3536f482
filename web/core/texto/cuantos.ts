/** "1 pendiente", "2 pendientes". */
export const cuantos = (n: number, uno: string, varios = `${uno}s`): string =>
  `${n} ${n === 1 ? uno : varios}`
