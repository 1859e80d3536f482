import { zonaHorariaActiva } from '@/core/empresa/sucursalActual.ts'
import { notaDePlatillo } from '@/core/pedidos/notaDePlatillo.ts'
import { cuantos } from '@/core/texto/cuantos.ts'
import type { Comanda } from '@/printing/Comanda.ts'
import { fechaComanda } from '@/printing/comanda/fechaComanda.ts'
import { limpiarTextoComanda as limpiar, partirRenglones } from '@/printing/comanda/textoComanda.ts'
import {
  ALINEAR,
  AVANZAR,
  CORTAR,
  INICIAR,
  INVERSO,
  NEGRITA,
  PAGINA_CP858,
  SIN_INVERSO,
  SIN_NEGRITA,
  tamano,
} from '@/printing/escpos/ordenes.ts'

interface OpcionesComanda {
  /** Letters on a line: 32 on paper of 58 mm, 48 on 80 mm. */
  readonly anchoLinea?: number
  readonly zonaHoraria?: string
}

/** The kitchen's ticket as the printer takes it: text with commands, each entry a line. */
export function armarComanda(
  comanda: Comanda,
  { anchoLinea = 32, zonaHoraria = zonaHorariaActiva() }: OpcionesComanda = {},
): string {
  const separador = '-'.repeat(anchoLinea)
  const renglones = (texto: string) => partirRenglones(texto, anchoLinea)
  const [mesero, fecha, nota] = [
    limpiar(comanda.mesero),
    fechaComanda(comanda.creadoEn, zonaHoraria),
    limpiar(comanda.nota),
  ]
  const lineas = [
    INICIAR + PAGINA_CP858 + ALINEAR.centro,
    ...banda(limpiar(comanda.area).toUpperCase(), anchoLinea),
    ...(comanda.offline ? [negrita('*** SIN INTERNET ***')] : []),
    ...(comanda.reimpresion ? [negrita('** REIMPRESION **')] : []),
    ...(comanda.quizaAvisada ? renglones('Sin internet: ¿ya te la avisaron?').map(negrita) : []),
    ...folio(limpiar(comanda.folio) || '-', anchoLinea),
    ...enGrande(tipo(comanda), 2, anchoLinea),
    ...(comanda.tipo === 'mesa' ? [] : renglones(limpiar(comanda.mesa))),
    ...(mesero ? renglones(`Mesero: ${mesero}`) : []),
    ...(fecha ? [fecha] : []),
    ALINEAR.izq + separador,
    ...indicaciones(limpiar(comanda.indicaciones), separador),
    ...comanda.items.flatMap((item) => platillo(item, anchoLinea)),
    separador,
    piezas(comanda.items),
    ...(comanda.offline ? [ALINEAR.centro + negrita('SIN INTERNET - folio provisional')] : []),
    ...(nota ? renglones(`* ${nota}`) : []),
    AVANZAR + CORTAR,
  ]
  return `${lineas.join('\n')}\n`
}

const negrita = (texto: string): string => NEGRITA + texto + SIN_NEGRITA

/** Letters so many times as large, on as many lines as they need. */
function enGrande(texto: string, veces: number, ancho: number): string[] {
  const renglones = partirRenglones(texto, Math.floor(ancho / veces))
  return [NEGRITA + tamano(veces, veces), ...renglones, tamano(1, 1) + SIN_NEGRITA]
}

/** White on black, so that a cook sees from two metres away whose ticket it is. */
function banda(area: string, ancho: number): string[] {
  if (!area) return []
  return [
    NEGRITA + tamano(2, 2) + INVERSO,
    // The blank on either side has to fit too, or the printer breaks the line by itself.
    ...partirRenglones(area, Math.floor(ancho / 2) - 2).map((renglon) => ` ${renglon} `),
    SIN_INVERSO + tamano(1, 1) + SIN_NEGRITA,
  ]
}

function folio(texto: string, ancho: number): string[] {
  return enGrande(texto, texto.length * 3 <= ancho ? 3 : 2, ancho)
}

function tipo(comanda: Comanda): string {
  switch (comanda.tipo) {
    case 'mesa':
      return `MESA ${limpiar(comanda.mesa)}`.trim()
    case 'para_llevar':
      return 'PARA LLEVAR'
    case 'domicilio':
      return 'DOMICILIO'
    default:
      return limpiar(comanda.tipo).toUpperCase()
  }
}

/** Above the dishes and as large as they are: whoever has begun to cook reads no further. */
function indicaciones(texto: string, separador: string): string[] {
  if (!texto) return []
  const renglones = partirRenglones(`! TODO EL PEDIDO: ${texto}`, separador.length).join('\n')
  return [NEGRITA + tamano(1, 2) + renglones, tamano(1, 1) + SIN_NEGRITA + separador]
}

type Platillo = Comanda['items'][number]

const cantidadDe = ({ cantidad }: Platillo): number => (Number.isFinite(cantidad) ? cantidad : 1)

function platillo(item: Platillo, ancho: number): string[] {
  const cantidad = `${cantidadDe(item)}x `
  const sangria = ' '.repeat(cantidad.length)
  const [nombre, ...masNombre] = partirRenglones(
    limpiar(item.nombre) || '(sin nombre)',
    ancho - cantidad.length,
  )
  const notas = partirRenglones(limpiar(notaDePlatillo(item.nombre, item.notas)), ancho - NOTA.length).map(
    (renglon, lugar) => (lugar ? ' '.repeat(NOTA.length) : NOTA) + renglon,
  )
  return [
    NEGRITA + tamano(1, 2) + cantidad + nombre,
    ...masNombre.map((renglon) => sangria + renglon),
    tamano(1, 1) + SIN_NEGRITA,
    ...notas,
  ]
}

const NOTA = '   > '

function piezas(items: Comanda['items']): string {
  const cuantas = items.reduce((suma, item) => suma + cantidadDe(item), 0)
  return cuantos(cuantas, 'pieza')
}
