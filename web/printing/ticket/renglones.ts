import type { BloqueTicket } from '@/printing/ticket/BloqueTicket.ts'
import { partirLineas, textoImprimible } from '@/printing/ticket/textoTicket.ts'

interface Estilo {
  readonly negrita?: boolean
  readonly grande?: boolean
}

/** Letters that the left side always gets, however long the amount is. */
const IZQUIERDA_MINIMA = 4
const SANGRIA = '   '
const NOTA = `${SANGRIA}> `

/** Makes the lines of a ticket with so many letters to each. */
export function renglonesDe(ancho: number) {
  const anchoDe = ({ grande }: Estilo) => (grande ? ancho / 2 : ancho)
  const izquierda = (texto: string, estilo: Estilo = {}): BloqueTicket => ({
    t: 'texto',
    texto,
    alinear: 'izq',
    ...estilo,
  })
  return {
    centrado: (texto: string, estilo: Estilo = {}): BloqueTicket[] =>
      partirLineas(texto, anchoDe(estilo)).map((linea) => ({
        t: 'texto',
        texto: linea,
        alinear: 'centro',
        ...estilo,
      })),

    /** A name and its amount; a name that is too long goes on below. */
    par(izq: string, der: string, { negrita, grande }: Estilo = {}): BloqueTicket[] {
      const derecha = textoImprimible(der)
      // Large letters only where name and amount fit in one line: else six figures would leave "TOTA", and the L below
      // it.
      const estilo = { negrita, grande: grande && izq.length + 1 + derecha.length <= ancho / 2 }
      const cabe = Math.max(IZQUIERDA_MINIMA, anchoDe(estilo) - derecha.length - 1)
      const [primera = '', ...mas] = partirLineas(izq, cabe)
      return [
        { t: 'columnas', izq: primera, der: derecha, ...estilo },
        ...mas.map((linea) => izquierda(SANGRIA + linea, negrita ? { negrita } : {})),
      ]
    },

    detalle: (texto: string): BloqueTicket => izquierda(SANGRIA + texto),

    nota: (texto: string): BloqueTicket[] =>
      partirLineas(texto, ancho - NOTA.length).map((linea) => izquierda(NOTA + linea)),
  }
}

export type Renglones = ReturnType<typeof renglonesDe>
