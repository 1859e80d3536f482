/*
 * Shows ticket blocks in their order as a strip of paper, with a cut mark below. The paper's width
 * decides how many letters a line has; that number sets the strip's width and goes to each block,
 * so a rule of hyphens ends where the strip does. The cut mark is readable text inside the
 * labelled region, and the test counts on it.
 */
import { VistaBloqueTicket } from '@/admin/marca/ticket/VistaBloqueTicket.tsx'
import type { AnchoPapel } from '@/printing/DisenoTicket.ts'
import type { BloqueTicket } from '@/printing/ticket/BloqueTicket.ts'
import { columnasDe } from '@/printing/ticket/papel.ts'
import { unirClases } from '@/ui/unirClases.ts'

interface VistaPreviaTicketProps {
  readonly bloques: readonly BloqueTicket[]
  readonly ancho: AnchoPapel
  readonly className?: string
}

/** The paper that comes out of the printer. */
export function VistaPreviaTicket({ bloques, ancho, className }: VistaPreviaTicketProps) {
  // `ch` is the width of a zero, which in a monospaced font is that of the other letters too.
  const columnas = columnasDe(ancho)
  return (
    <section
      aria-label="Vista previa del ticket"
      className={unirClases('w-fit bg-white px-1 py-4 sm:px-2 text-neutral-900 shadow-md', className)}
    >
      <div
        className={unirClases('font-mono leading-[1.35]', ancho === 80 ? 'text-[12px]' : 'text-[13px]')}
        style={{ width: `${columnas}ch` }}
      >
        {bloques.map((bloque, lugar) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: lines have no identity, and hold no state
          <VistaBloqueTicket key={lugar} bloque={bloque} columnas={columnas} />
        ))}
      </div>
      <div className="mt-4 flex items-center gap-2 text-xs text-neutral-500 before:flex-1 before:border-t before:border-dashed before:border-neutral-400 after:flex-1 after:border-t after:border-dashed after:border-neutral-400">
        corte
      </div>
    </section>
  )
}
