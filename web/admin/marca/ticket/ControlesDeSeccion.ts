import type { DatosTicket } from '@/printing/DatosTicket.ts'
import type { DisenoTicket, SeccionTicket } from '@/printing/DisenoTicket.ts'

/** What the controls of one section of the ticket work on. */
export interface ControlesDeSeccion<Seccion extends SeccionTicket> {
  readonly valor: DisenoTicket[Seccion]
  readonly cambiar: (cambios: Partial<DisenoTicket[Seccion]>) => void
  /** The restaurant's own data, as the preview prints them. */
  readonly ejemplo: DatosTicket
}
