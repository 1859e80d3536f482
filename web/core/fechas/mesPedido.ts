/** The month, as `YYYY-MM`, with which a link opens a list: what it leads to may lie in another one than this. */
export function mesPedido(): string | null {
  const mes = new URLSearchParams(location.search).get('mes')
  return mes && /^\d{4}-(0[1-9]|1[0-2])$/.test(mes) ? mes : null
}
