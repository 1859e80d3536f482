/*
 * Builds the data of a sample ticket from the current company and branch, filling in a name or
 * address that is missing. The review link arrives later through a query, and until then the
 * ticket is built with null in its place. Once it is there, the memo builds the ticket again.
 */
import { useQuery } from '@tanstack/react-query'
import { useMemo } from 'react'
import { useConexion } from '@/core/conexion/useConexion.ts'
import { tasaImpuesto } from '@/core/empresa/empresaActual.ts'
import { useTenant } from '@/core/empresa/useTenant.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import type { DatosTicket } from '@/printing/DatosTicket.ts'
import { empresaEnTicket } from '@/printing/empresaEnTicket.ts'
import { ticketDeEjemplo } from '@/printing/ticket/ticketDeEjemplo.ts'
import { urlResenaSucursal } from '@/site/resenas/urlResenaSucursal.ts'

/** A made-up account of this restaurant, as its current branch would print it. */
export function useTicketDeEjemplo(): DatosTicket {
  const { company } = useTenant()
  const { branches, currentBranch } = useBranch()
  const { enLinea } = useConexion()
  const { data: resenaUrl = null } = useQuery({
    queryKey: ['resena-de-ejemplo', currentBranch?.id, enLinea],
    // A failure counts as no link: the query ends well with null, and the sample still shows.
    queryFn: () => urlResenaSucursal(currentBranch?.id, enLinea).catch(() => null),
  })
  return useMemo(() => {
    // `||` rather than `??`, so an empty name is replaced too.
    const empresa = { ...empresaEnTicket(company), nombre: company?.name || 'Tu restaurante' }
    const sucursal = currentBranch && {
      nombre: currentBranch.name,
      direccion: currentBranch.address || 'Dirección de la sucursal',
      telefono: currentBranch.whatsapp || currentBranch.phone,
      resenaUrl,
    }
    return { ...ticketDeEjemplo(empresa, sucursal, tasaImpuesto()), variasSucursales: branches.length > 1 }
  }, [company, currentBranch, branches, resenaUrl])
}
