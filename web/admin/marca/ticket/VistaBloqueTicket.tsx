/*
 * Turns one block of a ticket into the markup that stands for it on screen, chosen by its tag `t`.
 * Widths are in percent or `ch` and letter sizes in `em`, so a block follows the font and width of
 * what holds it. Texts and columns keep their spaces and do not wrap.
 */
import { QrTicket } from '@/admin/marca/ticket/QrTicket.tsx'
import { Foto } from '@/core/imagenes/Foto.tsx'
import type { BloqueTicket } from '@/printing/ticket/BloqueTicket.ts'
import { unirClases } from '@/ui/unirClases.ts'

interface VistaBloqueTicketProps {
  readonly bloque: BloqueTicket
  /** Letters on a line. */
  readonly columnas: number
}

const ALINEAR = { izq: 'text-left', centro: 'text-center', der: 'text-right' } as const

export function VistaBloqueTicket({ bloque, columnas }: VistaBloqueTicketProps) {
  switch (bloque.t) {
    case 'espacio':
      return <div>&nbsp;</div>
    case 'linea':
      return <div aria-hidden>{'-'.repeat(columnas)}</div>
    // `fraccion` is a share of the paper's width: 0.5 gives 50%.
    case 'logo':
      return (
        <div className="mx-auto" style={{ width: `${bloque.fraccion * 100}%` }}>
          <Foto url={bloque.url} medida={640} className="w-full contrast-160 grayscale" repuesto={null} />
        </div>
      )
    case 'qr':
      return <QrTicket texto={bloque.datos} />
    case 'columnas':
      return (
        <div className={unirClases('flex justify-between gap-[1ch] whitespace-pre', letra(bloque))}>
          <span>{bloque.izq}</span>
          <span>{bloque.der}</span>
        </div>
      )
    case 'texto':
      return (
        <div
          className={unirClases(
            'whitespace-pre',
            ALINEAR[bloque.alinear],
            letra(bloque),
            bloque.chico && 'text-[0.75em]',
          )}
        >
          {bloque.texto}
        </div>
      )
  }
}

/**
 * `em` multiplies the inherited size, so `grande` within 12px gives 24px.
 */
const letra = ({ negrita, grande }: { readonly negrita?: boolean; readonly grande?: boolean }) =>
  unirClases(negrita && 'font-bold', grande && 'text-[2em] leading-[1.15]')
