export const EMPRESAS_POR_PAGINA = 50

export const ORDENES_DE_EMPRESAS = [
  { valor: 'recientes', etiqueta: 'Más recientes' },
  { valor: 'actividad', etiqueta: 'Última actividad' },
  { valor: 'pedidos', etiqueta: 'Pedidos 30 días' },
  { valor: 'gmv', etiqueta: 'GMV 30 días' },
  { valor: 'nombre', etiqueta: 'Nombre' },
] as const
type Orden = (typeof ORDENES_DE_EMPRESAS)[number]['valor']

export interface FiltrosEmpresas {
  readonly q: string
  readonly desde: string
  readonly hasta: string
  readonly orden: Orden
  /** The page, from 0. */
  readonly p: number
}

/** What the address says. It is all that the list goes by, so a link shows the same page; what makes no sense is left out. */
export function leerFiltros(consulta: URLSearchParams): FiltrosEmpresas {
  const dia = (clave: string) => {
    const escrito = consulta.get(clave) ?? ''
    return /^\d{4}-\d\d-\d\d$/.test(escrito) && !Number.isNaN(Date.parse(escrito)) ? escrito : ''
  }
  const pagina = Number(consulta.get('p'))
  return {
    q: consulta.get('q') ?? '',
    desde: dia('desde'),
    hasta: dia('hasta'),
    orden: ORDENES_DE_EMPRESAS.find(({ valor }) => valor === consulta.get('orden'))?.valor ?? 'recientes',
    p: Number.isInteger(pagina) && pagina > 0 && pagina < 1_000_000 ? pagina : 0,
  }
}

/** The address with one filter changed. Any but the page leads back to the first one. */
export function conFiltro(
  consulta: URLSearchParams,
  clave: keyof FiltrosEmpresas,
  valor: string,
): URLSearchParams {
  const nueva = new URLSearchParams(consulta)
  if (valor) nueva.set(clave, valor)
  else nueva.delete(clave)
  if (clave !== 'p') nueva.delete('p')
  return nueva
}
