import { ClipboardList } from 'lucide-react'
import { useState } from 'react'
import type { Abierto } from '@/admin/checklists/Abierto.ts'
import { AsignacionesChecklists } from '@/admin/checklists/asignaciones/AsignacionesChecklists.tsx'
import { ConfiguracionChecklists } from '@/admin/checklists/configuracion/ConfiguracionChecklists.tsx'
import { DialogosChecklists } from '@/admin/checklists/DialogosChecklists.tsx'
import { leerChecklists } from '@/admin/checklists/leerChecklists.ts'
import { PanelChecklists } from '@/admin/checklists/PanelChecklists.tsx'
import { useListaViva } from '@/admin/checklists/useListaViva.ts'
import { TicketsReparacion } from '@/admin/tickets/TicketsReparacion.tsx'
import { AvisoDeLectura } from '@/core/backend/AvisoDeLectura.tsx'
import { filtroSucursal } from '@/core/cambios/suscripciones.ts'
import { Layout } from '@/core/marco/Layout.tsx'
import { PageHeader } from '@/core/marco/PageHeader.tsx'
import { useTabParam } from '@/core/navegacion/useTabParam.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { EsqueletoLista } from '@/ui/EsqueletoLista.tsx'
import { ListaPestanas, PanelPestana, Pestana, Pestanas } from '@/ui/Pestanas.tsx'

/** The branch's daily routines and repairs, for those who run it. */
export default function Checklists() {
  const { user, role } = useAuth()
  const usuario = user?.id ?? ''
  const esAdmin = role === 'admin'
  const sucursal = useBranch().currentBranchId ?? ''
  const [tab, fijarTab] = useTabParam('panel')
  const [abierto, setAbierto] = useState<Abierto | null>(null)
  const { datos, falla, cargando, recargar } = useListaViva({
    clave: ['checklists', sucursal],
    leer: () => leerChecklists(sucursal),
    activa: Boolean(sucursal),
    tablas: ['checklist_assignments', 'repair_tickets'],
    canal: 'checklists',
    filtro: filtroSucursal(sucursal),
  })
  const comunes = datos && { checklists: datos, onAbrir: setAbierto, onCambio: recargar }

  return (
    <Layout>
      <PageHeader titulo="Checklists" icono={ClipboardList} />
      <Pestanas value={tab} onValueChange={fijarTab}>
        <ListaPestanas>
          <Pestana value="panel">Panel</Pestana>
          {esAdmin && <Pestana value="config">Configuración</Pestana>}
          <Pestana value="assignments">Asignaciones</Pestana>
          <Pestana value="tickets">Tickets</Pestana>
        </ListaPestanas>
        <div className="empty:hidden [&>p]:pt-4">
          <AvisoDeLectura falla={falla} />
        </div>
        {cargando || !comunes ? (
          <div className="pt-5">
            <EsqueletoLista />
          </div>
        ) : (
          <>
            <PanelPestana value="panel">
              <PanelChecklists {...comunes} />
            </PanelPestana>
            {esAdmin && (
              <PanelPestana value="config">
                <ConfiguracionChecklists {...comunes} />
              </PanelPestana>
            )}
            <PanelPestana value="assignments">
              <AsignacionesChecklists {...comunes} administrador={esAdmin ? usuario : null} />
            </PanelPestana>
            <PanelPestana value="tickets">
              <TicketsReparacion {...comunes} />
            </PanelPestana>
          </>
        )}
      </Pestanas>
      {/* Beside the tabs, which are made anew at every change: what is typed here stays. */}
      {datos && abierto && (
        <DialogosChecklists
          abierto={abierto}
          checklists={datos}
          usuario={usuario}
          sucursal={sucursal}
          esAdmin={esAdmin}
          onCambio={recargar}
          onCerrar={() => setAbierto(null)}
        />
      )}
    </Layout>
  )
}
