/*
 * Shows the investment figures of one branch in one month, both chosen in the header. The branches
 * are read first; the chosen one, or else the first, then makes up the key of the second read
 * together with the month. An empty list of branches puts a notice in place of the figures, and
 * each of the two reads reports its own failure.
 */
import { Handshake } from 'lucide-react'
import { useState } from 'react'
import { AvisoDeLectura } from '@/core/backend/AvisoDeLectura.tsx'
import { useLectura } from '@/core/backend/useLectura.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { fechaDeTexto } from '@/core/fechas/fechaDeTexto.ts'
import { fechaHoyEnZona } from '@/core/fechas/fechaHoyEnZona.ts'
import { nombreDeMes, ultimosMeses } from '@/core/fechas/meses.ts'
import { Layout } from '@/core/marco/Layout.tsx'
import { PageHeader } from '@/core/marco/PageHeader.tsx'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { CifrasDeInversion } from '@/finance/inversionista/CifrasDeInversion.tsx'
import {
  leerPanelInversionista,
  leerSucursalesDeInversion,
} from '@/finance/inversionista/PanelInversionista.ts'
import { Cargando } from '@/ui/Cargando.tsx'
import { Selector } from '@/ui/Selector.tsx'

const CINCO_MINUTOS_MS = 5 * 60_000

/** How a branch does, for those who put money into it. */
export default function Inversionista() {
  const { role, user } = useAuth()
  // Each month is written as its first day, and that text serves as the option's value, as part of
  // the key and as the argument of the read.
  const meses = ultimosMeses(12, fechaDeTexto(fechaHoyEnZona())).map((mes) => `${mes}-01`)
  // Relies on the newest month coming first: whatever leads the list is preselected and treated as
  // the current month.
  const [actual = ''] = meses
  const [mes, setMes] = useState(actual)
  // Null until somebody chooses, so that the default follows the list of branches and need not be
  // copied into state once it arrives.
  const [elegida, setElegida] = useState<string | null>(null)
  const sucursales = useLectura({
    clave: ['sucursales_inversion', user?.id],
    leer: leerSucursalesDeInversion,
    recordada: true,
  })
  // Undefined while the list is not there or is empty, which sets `activa` to false for the read
  // below.
  const sucursal = elegida ?? sucursales.datos?.[0]?.id
  // A change of branch or month changes the key, and so asks for other figures. Only the current
  // month gets an interval, of five minutes; for an earlier one `false` is spread, which adds no
  // property.
  const panel = useLectura({
    // Among the books, so that a change there has it read again.
    clave: ['libros', 'inversionista', sucursal, mes],
    leer: () => leerPanelInversionista(sucursal ?? '', mes),
    activa: sucursal !== undefined,
    recordada: true,
    ...(mes === actual && { cadaMs: CINCO_MINUTOS_MS }),
  })

  // A failure does not hide figures that are already there: the message stands above them. The
  // loading sign needs both to be absent, figures and failure.
  return (
    <Layout>
      <PageHeader titulo={role === 'inversionista' ? 'Mi inversión' : 'Inversionistas'} icono={Handshake}>
        {sucursales.datos && sucursales.datos.length > 1 && (
          <Selector
            aria-label="Sucursal"
            placeholder="Sucursal"
            valor={sucursal}
            onCambio={setElegida}
            opciones={sucursales.datos.map(({ id, nombre }) => ({ valor: id, etiqueta: nombre }))}
            className="w-40 sm:w-48"
          />
        )}
        <Selector
          aria-label="Mes"
          valor={mes}
          onCambio={setMes}
          opciones={meses.map((valor) => ({ valor, etiqueta: nombreDeMes(valor) }))}
          className="w-45"
        />
      </PageHeader>
      <AvisoDeLectura falla={sucursales.falla} />
      {sucursales.datos?.length === 0 ? (
        <p className="py-12 text-center text-muted-foreground">
          Todavía no tienes participación registrada en ninguna sucursal.
        </p>
      ) : (
        <>
          {panel.falla && (
            <p role="alert" className="mb-4 text-destructive">
              {mensajeDeError(panel.causa)}
            </p>
          )}
          {panel.datos ? (
            <CifrasDeInversion panel={panel.datos} esMesActual={mes === actual} />
          ) : (
            !panel.falla && <Cargando />
          )}
        </>
      )}
    </Layout>
  )
}
