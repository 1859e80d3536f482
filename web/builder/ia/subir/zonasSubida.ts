/*
 * Sets out the three kinds of file that a draft takes, with the texts and the PDF permission of
 * each, and the record that stands for a file until it is in the draft's list. The hints take
 * their numbers from the same limits that useSubidas counts against, so the two cannot drift
 * apart.
 */
import { LIMITE_ARCHIVOS } from '@/builder/archivos/validarArchivo.ts'
import type { ArchivoBorrador } from '../../../../supabase/functions/_comun/BorradorIA.ts'

export interface ZonaSubida {
  readonly tipo: ArchivoBorrador['tipo']
  readonly titulo: string
  readonly ayuda: string
  readonly permitePdf: boolean
}

export const ZONAS_SUBIDA: readonly ZonaSubida[] = [
  {
    tipo: 'logo',
    titulo: 'Logo',
    ayuda: 'Una imagen. De preferencia con fondo transparente.',
    permitePdf: false,
  },
  {
    tipo: 'foto',
    titulo: 'Fotos del lugar y platillos',
    ayuda: `Hasta ${LIMITE_ARCHIVOS.foto}. Fachada, interior, tus platillos estrella.`,
    permitePdf: false,
  },
  {
    tipo: 'menu',
    titulo: 'Menú',
    ayuda: `Fotos o PDF, hasta ${LIMITE_ARCHIVOS.menu}. Que se lean los precios.`,
    permitePdf: true,
  },
]

/** A file on its way to the draft. */
export interface SubidaPendiente {
  readonly id: string
  readonly tipo: ArchivoBorrador['tipo']
  readonly nombre: string
  /** Shows the chosen file before it is stored. */
  readonly local: string | null
  /**
   * A file is 'reduciendo' from the start, even while it waits for its turn. One in 'error' no
   * longer takes up a place when useSubidas counts what is left.
   */
  readonly estado: 'reduciendo' | 'subiendo' | 'error'
  readonly error: string
}
