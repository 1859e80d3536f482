import { CircleCheckBig, ClipboardCheck } from 'lucide-react'
import { useState } from 'react'
import { useListaViva } from '@/admin/checklists/useListaViva.ts'
import { AsistenteChecklist } from '@/admin/misChecklists/AsistenteChecklist.tsx'
import { abrirChecklist, type ChecklistAbierto } from '@/admin/misChecklists/abrirChecklist.ts'
import { leerMisChecklists, type MiChecklist } from '@/admin/misChecklists/leerMisChecklists.ts'
import { TarjetaChecklist } from '@/admin/misChecklists/TarjetaChecklist.tsx'
import { AvisoDeLectura } from '@/core/backend/AvisoDeLectura.tsx'
import { SIN_FILA } from '@/core/backend/codigosDeRechazo.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { Layout } from '@/core/marco/Layout.tsx'
import { MobileLayout } from '@/core/marco/MobileLayout.tsx'
import { PageHeader } from '@/core/marco/PageHeader.tsx'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { useJornada } from '@/core/sucursal/useJornada.ts'
import { cuantos } from '@/core/texto/cuantos.ts'
import { avisar } from '@/ui/avisos.tsx'
import { EsqueletoLista } from '@/ui/EsqueletoLista.tsx'
import { EstadoVacio } from '@/ui/EstadoVacio.tsx'
import { Insignia } from '@/ui/Insignia.tsx'
import { useMovil } from '@/ui/useMovil.ts'

/** What somebody has to do today, in all his branches, task by task. */
export default function MisChecklists() {
  const usuario = useAuth().user?.id ?? ''
  const movil = useMovil()
  const [abierto, setAbierto] = useState<ChecklistAbierto | null>(null)
  const [abriendo, setAbriendo] = useState<string | null>(null)
  const { datos, falla, cargando, recargar } = useListaViva({
    clave: ['mis-checklists', usuario, useJornada()],
    leer: () => leerMisChecklists(usuario),
    activa: Boolean(usuario),
    tablas: ['checklist_assignments'],
    canal: 'my-assignments',
    filtro: `assigned_to=eq.${usuario}`,
  })

  async function abrir(checklist: MiChecklist): Promise<void> {
    setAbriendo(checklist.id)
    try {
      setAbierto(await abrirChecklist(checklist))
    } catch (causa) {
      const yaNo = (causa as { code?: string }).code === SIN_FILA
      avisar.error(yaNo ? 'Este checklist ya no está pendiente' : 'No se pudo abrir el checklist', {
        ...(!yaNo && { descripcion: mensajeDeError(causa) }),
      })
      recargar()
    }
    setAbriendo(null)
  }

  const cuenta = datos && <Insignia>{cuantos(datos.length, 'pendiente')}</Insignia>
  const lista = (
    <div className="grid max-w-3xl grid-cols-[minmax(0,1fr)] gap-3">
      {movil && <div className="h-5">{cuenta}</div>}
      <AvisoDeLectura falla={falla} />
      {cargando ? (
        <EsqueletoLista filas={3} />
      ) : datos?.length ? (
        <ul className="grid gap-3">
          {datos.map((checklist) => (
            <li key={checklist.id}>
              <TarjetaChecklist
                checklist={checklist}
                abriendo={abriendo === checklist.id}
                disabled={abriendo !== null}
                onAbrir={() => void abrir(checklist)}
              />
            </li>
          ))}
        </ul>
      ) : (
        <EstadoVacio icono={CircleCheckBig} titulo="¡Todo listo!" texto="No tienes checklists pendientes" />
      )}
    </div>
  )

  return (
    <>
      {movil ? (
        <MobileLayout title="Mis Checklists">{lista}</MobileLayout>
      ) : (
        <Layout>
          <PageHeader titulo="Mis Checklists" icono={ClipboardCheck}>
            {cuenta}
          </PageHeader>
          {lista}
        </Layout>
      )}
      {/* Beside the frame, which changes when a phone is turned: inside it, the photos just taken would be gone. */}
      {abierto && (
        <AsistenteChecklist
          key={abierto.checklist.id}
          abierto={abierto}
          usuario={usuario}
          sucursal={abierto.checklist.branch_id}
          onCerrar={() => {
            setAbierto(null)
            recargar()
          }}
        />
      )}
    </>
  )
}
