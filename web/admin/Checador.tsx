import { Clock } from 'lucide-react'
import { leerAsistencia, leerMisTurnos } from '@/admin/asistencia/leerTurnos.ts'
import { TablaTurnos } from '@/admin/asistencia/TablaTurnos.tsx'
import { TarjetaChecador } from '@/admin/asistencia/TarjetaChecador.tsx'
import { AvisoDeLectura } from '@/core/backend/AvisoDeLectura.tsx'
import { useLectura } from '@/core/backend/useLectura.ts'
import { siLlega } from '@/core/conexion/limiteDeEspera.ts'
import { useAhora } from '@/core/conexion/useAhora.ts'
import { Layout } from '@/core/marco/Layout.tsx'
import { PageHeader } from '@/core/marco/PageHeader.tsx'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { useJornada } from '@/core/sucursal/useJornada.ts'
import { Cargando } from '@/ui/Cargando.tsx'

const LECTURA_MS = 2_000
const SUPERVISORES: readonly (string | null)[] = ['admin', 'co_admin', 'encargado']

/** Where everybody clocks in and out, and whoever runs the branch sees who is there. */
export default function Checador() {
  const { user, role } = useAuth()
  const { currentBranchId } = useBranch()
  const jornada = useJornada()
  const supervisa = SUPERVISORES.includes(role) && currentBranchId !== null
  const mios = useLectura({
    clave: ['mis-turnos', user?.id, jornada],
    leer: () => leerMisTurnos(user?.id ?? ''),
    activa: user !== null,
  })
  const sucursal = useLectura({
    clave: ['asistencia-de-hoy', currentBranchId, jornada],
    leer: () => leerAsistencia(currentBranchId ?? ''),
    activa: supervisa,
  })
  const ahora = useAhora(30_000)

  return (
    <Layout>
      <PageHeader titulo="Reloj Checador" icono={Clock} />
      <div className="mx-auto grid max-w-3xl grid-cols-1 gap-6">
        <AvisoDeLectura falla={mios.falla || sucursal.falla} />
        {mios.datos ? (
          <>
            <TarjetaChecador
              turno={mios.datos.abierto}
              ahora={ahora}
              onCambio={async () => {
                if (supervisa) void sucursal.cargar()
                // The reading goes on until it succeeds; whoever stands at the door has waited for the press already.
                const leidos = await siLlega(mios.cargar(), LECTURA_MS)
                return leidos?.data ?? null
              }}
            />
            <TablaTurnos
              titulo="Mis registros de hoy"
              vacia="Aún no has registrado entradas hoy."
              turnos={mios.datos.deHoy}
              ahora={ahora}
            />
          </>
        ) : (
          <Cargando />
        )}
        {supervisa && sucursal.datos && (
          <TablaTurnos
            titulo="Asistencia de hoy (sucursal)"
            vacia="Sin checadas hoy en esta sucursal."
            turnos={sucursal.datos}
            conNombres
            ahora={ahora}
          />
        )}
      </div>
    </Layout>
  )
}
