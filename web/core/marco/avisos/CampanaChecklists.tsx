import { skipToken, useQuery } from '@tanstack/react-query'
import { CalendarDays, ClipboardCheck, TriangleAlert } from 'lucide-react'
import { useState } from 'react'
import { useRealtimeSubscription } from '@/core/cambios/useRealtimeSubscription.ts'
import { fechaDeTexto } from '@/core/fechas/fechaDeTexto.ts'
import { BotonConCuenta } from '@/core/marco/avisos/BotonConCuenta.tsx'
import {
  type ChecklistPendiente,
  leerChecklistsPendientes,
} from '@/core/marco/avisos/leerChecklistsPendientes.ts'
import { useIrA } from '@/core/marco/useIrA.ts'
import { useLugarGuardado } from '@/core/pantalla/useLugarGuardado.tsx'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { useNombreDeSucursal } from '@/core/sucursal/useNombreDeSucursal.ts'
import { Button } from '@/ui/Button.tsx'
import { Emergente, EmergenteContenido, EmergenteDisparador } from '@/ui/Emergente.tsx'
import { Insignia } from '@/ui/Insignia.tsx'

const MAXIMO_A_LA_VISTA = 5
const diaYMes = new Intl.DateTimeFormat('es', { day: '2-digit', month: 'short' })

/** The checklists that the person has to do, in whichever branch; nothing when all are done. */
export function CampanaChecklists() {
  const leidos = useChecklistsPendientes()
  const pendientes = leidos ?? []
  const { alto, medir } = useLugarGuardado('checklists-pendientes', leidos && leidos.length > 0)
  const [abierto, setAbierto] = useState(false)
  const irA = useIrA()
  // Coming a second late, the button would push all others to its left from under somebody's finger.
  if (alto > 0) return <span aria-hidden className="size-11" />
  if (pendientes.length === 0) return null

  function abrirChecklists() {
    setAbierto(false)
    void irA('/pos/mis-checklists')
  }

  return (
    <Emergente open={abierto} onOpenChange={setAbierto}>
      <EmergenteDisparador asChild>
        <BotonConCuenta
          ref={medir}
          icono={ClipboardCheck}
          nombre="Checklists pendientes"
          cuenta={pendientes.length}
          urgente
        />
      </EmergenteDisparador>
      <EmergenteContenido aria-label="Checklists pendientes" className="p-0">
        <div className="flex h-12 items-center gap-2 border-b px-4">
          <TriangleAlert aria-hidden className="size-4 text-warning" />
          <h2 className="text-sm font-semibold">Checklists Pendientes</h2>
          <Insignia className="ml-auto">{pendientes.length}</Insignia>
        </div>
        <ul className="p-1.5">
          {pendientes.slice(0, MAXIMO_A_LA_VISTA).map((checklist) => (
            <li key={checklist.id}>
              <Renglon checklist={checklist} alElegir={abrirChecklists} />
            </li>
          ))}
        </ul>
        {pendientes.length > MAXIMO_A_LA_VISTA && (
          <p className="pb-2 text-center text-xs text-muted-foreground">
            +{pendientes.length - MAXIMO_A_LA_VISTA} más...
          </p>
        )}
        <div className="border-t p-2">
          <Button variant="ghost" className="w-full" onClick={abrirChecklists}>
            Ver todos los checklists
          </Button>
        </div>
      </EmergenteContenido>
    </Emergente>
  )
}

function useChecklistsPendientes(): readonly ChecklistPendiente[] | undefined {
  const { user } = useAuth()
  const usuario = user?.id
  const { data, refetch } = useQuery({
    queryKey: ['checklists-pendientes', usuario],
    queryFn: usuario ? () => leerChecklistsPendientes(usuario) : skipToken,
  })
  useRealtimeSubscription(['checklist_assignments'], refetch, 'user-assignments', {
    activo: Boolean(usuario),
    filtro: `assigned_to=eq.${usuario}`,
  })
  return data
}

interface RenglonProps {
  readonly checklist: ChecklistPendiente
  readonly alElegir: () => void
}

function Renglon({ checklist, alElegir }: RenglonProps) {
  const { nombre, color, fecha, hora, enProgreso } = checklist
  const sucursal = useNombreDeSucursal()(checklist.sucursal)
  return (
    <button
      type="button"
      onClick={alElegir}
      className="flex w-full gap-3 rounded-md px-2.5 py-2 text-left text-sm hover:bg-accent"
    >
      <span
        aria-hidden
        className="mt-1.25 size-2.5 shrink-0 rounded-full"
        style={{ backgroundColor: color }}
      />
      <span className="min-w-0 flex-1">
        <span className="line-clamp-2 font-medium break-words">{nombre}</span>
        <span className="mt-1 flex items-center gap-1 text-xs text-muted-foreground">
          <CalendarDays aria-hidden className="size-3.5" />
          {diaYMes.format(fechaDeTexto(fecha))}
          {hora && ` - ${hora}`}
          {sucursal && ` · ${sucursal}`}
          <Insignia tono={enProgreso ? 'neutro' : 'peligro'} className="ml-auto">
            {enProgreso ? 'En Progreso' : 'Pendiente'}
          </Insignia>
        </span>
      </span>
    </button>
  )
}
