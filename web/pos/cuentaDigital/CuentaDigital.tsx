/*
 * Collects what a table's bill needs and passes it to the view as plain props. The orders are
 * summed up by resumirCuenta, which also yields the waiter's id, from which a second lookup gets
 * the name. The address for reviews comes from another query, with a cached one standing in until
 * it answers. The connection is part of both query keys, so going on or offline looks them up
 * anew.
 */
import { useQuery } from '@tanstack/react-query'
import { useMemo } from 'react'
import { nombreEnPermiso } from '@/core/conexion/permisoGuardado.ts'
import { useAhora } from '@/core/conexion/useAhora.ts'
import { useTenant } from '@/core/empresa/useTenant.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { buscarNombreMesero } from '@/pos/cuentaDigital/buscarNombreMesero.ts'
import { CuentaDigitalVista } from '@/pos/cuentaDigital/CuentaDigitalVista.tsx'
import { type PedidoDeMesa, resumirCuenta } from '@/pos/cuentaDigital/cuentaDigital.ts'
import { nombreCortoMesero } from '@/pos/cuentaDigital/nombreCortoMesero.ts'
import { urlResenaEnCache } from '@/site/resenas/resenasGuardadas.ts'
import { urlResenaSucursal } from '@/site/resenas/urlResenaSucursal.ts'

interface CuentaDigitalProps {
  readonly abierto: boolean
  readonly onCerrar: () => void
  /** The table's number. */
  readonly mesa: number | null
  readonly ordenes: readonly PedidoDeMesa[]
  readonly enLinea: boolean
}

/** A table's bill, for the waiter to hold out to the guests. */
export default function CuentaDigital({ abierto, ...resto }: CuentaDigitalProps) {
  // The inner component exists only while the bill is open, so its queries and its clock do not
  // run behind a closed one.
  return abierto && <Mostrando {...resto} />
}

function Mostrando({ onCerrar, mesa, ordenes, enLinea }: Omit<CuentaDigitalProps, 'abierto'>) {
  const { company, branding } = useTenant()
  const { branches, currentBranch, currentBranchId } = useBranch()
  const cuenta = useMemo(() => resumirCuenta(ordenes), [ordenes])
  const mesero = useNombreMesero(cuenta.meseroId, currentBranchId, enLinea)
  // The default applies only while data is undefined, that is before an answer or after a failure.
  // If the query answers null, that stands and the cached address is not used.
  const { data: resena = urlResenaEnCache(currentBranchId) } = useQuery({
    queryKey: ['resena-sucursal', currentBranchId, enLinea],
    queryFn: () => urlResenaSucursal(currentBranchId, enLinea),
  })
  const ahora = useAhora(30_000)
  // An empty name falls back too, which ?? would let through.
  const restaurante = company?.name || 'Restaurante'
  // A single branch named like the restaurant is left out, or the heading would say the same name
  // twice. With several branches the name is shown in any case.
  const conSucursal = branches.length > 1 || currentBranch?.name !== restaurante

  return (
    <CuentaDigitalVista
      abierto
      onCerrar={onCerrar}
      restaurante={restaurante}
      logo={branding.logo_url || null}
      sucursal={conSucursal ? (currentBranch?.name ?? null) : null}
      mesa={mesa}
      mesero={nombreCortoMesero(mesero)}
      ahora={ahora}
      cuenta={cuenta}
      resena={resena}
      enLinea={enLinea}
    />
  )
}

/** Who serves the table; where no order says so, whoever shows the bill. */
function useNombreMesero(
  meseroId: string | null,
  branchId: string | null,
  enLinea: boolean,
): string | null | undefined {
  const yo = useAuth().user?.id
  const { data: encontrado } = useQuery({
    queryKey: ['nombre-mesero', meseroId, branchId, enLinea],
    // Answers null rather than undefined when there is no id, since a query function may not
    // resolve to undefined.
    queryFn: () => (meseroId ? buscarNombreMesero(meseroId, branchId, enLinea) : null),
  })
  // The signed-in person's own name is used when the orders name no waiter or name this very
  // person. For another waiter who could not be found the result is null, so the guests do not
  // read the wrong name.
  return encontrado ?? (!meseroId || meseroId === yo ? nombreEnPermiso(yo) : null)
}
