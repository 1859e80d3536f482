import { CookingPot, Plus } from 'lucide-react'
import { useState } from 'react'
import { useNavigate } from 'react-router'
import { AvisoDeLectura } from '@/core/backend/AvisoDeLectura.tsx'
import { borrarFila, fijarEnFila } from '@/core/backend/filas.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { Layout } from '@/core/marco/Layout.tsx'
import { PageHeader } from '@/core/marco/PageHeader.tsx'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { cuantos } from '@/core/texto/cuantos.ts'
import { DialogoImpresoraArea } from '@/kitchen/ajustes/DialogoImpresoraArea.tsx'
import { TarjetaAreasPorPlatillo } from '@/kitchen/ajustes/TarjetaAreasPorPlatillo.tsx'
import { TarjetaComandera } from '@/kitchen/ajustes/TarjetaComandera.tsx'
import { TarjetaTiemposCocina } from '@/kitchen/ajustes/TarjetaTiemposCocina.tsx'
import type { AreaCocina } from '@/kitchen/areas/AreaCocina.ts'
import { DialogoAreaCocina } from '@/kitchen/areas/DialogoAreaCocina.tsx'
import { TarjetaArea } from '@/kitchen/areas/TarjetaArea.tsx'
import { useAreasCocina } from '@/kitchen/areas/useAreasCocina.ts'
import { entregarPin } from '@/kitchen/estacion/pinEntregado.ts'
import { useComandera } from '@/printing/comandera/useComandera.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Button } from '@/ui/Button.tsx'
import { Esqueleto } from '@/ui/Esqueleto.tsx'
import { EstadoVacio } from '@/ui/EstadoVacio.tsx'
import { Tarjeta } from '@/ui/Tarjeta.tsx'

type Abierto =
  | { readonly tipo: 'area'; readonly area: AreaCocina | null }
  | { readonly tipo: 'impresora'; readonly area: AreaCocina }

/** Where a branch's dishes are made, and how each place gets to know of them. */
export default function AreasAdmin() {
  const { currentBranchId: branchId } = useBranch()
  const { leidas, falla, cargarAreasCocina } = useAreasCocina(branchId)
  const { usaComandera, refrescar } = useComandera(branchId)
  const [abierto, setAbierto] = useState<Abierto | null>(null)
  const navigate = useNavigate()
  const nueva = () => setAbierto({ tipo: 'area', area: null })
  const cerrar = () => setAbierto(null)

  async function eliminarAreaCocina(id: string, productos: number) {
    if (productos > 0) {
      return avisar.error('No se puede eliminar', {
        descripcion: `Hay ${cuantos(productos, 'producto asignado', 'productos asignados')} a esta área`,
      })
    }
    const error = await borrarFila('work_areas', id)
    if (error) return avisar.error('Error', { descripcion: mensajeDeError(error) })
    avisar.exito('Área eliminada')
    await cargarAreasCocina()
  }

  async function alternarAreaCocina({ id, is_active }: AreaCocina) {
    const error = await fijarEnFila('work_areas', id, { is_active: !is_active })
    if (error) avisar.error('Error', { descripcion: mensajeDeError(error) })
    else await cargarAreasCocina()
  }

  function verCocinaDeArea(pin: string) {
    entregarPin(pin)
    void navigate(`/pos/cocina?pantalla=1${branchId ? `&branch=${branchId}` : ''}`)
  }

  return (
    <Layout>
      <PageHeader titulo="Áreas de preparación" icono={CookingPot}>
        <Button onClick={nueva}>
          <Plus aria-hidden />
          Nueva Área
        </Button>
      </PageHeader>
      <div className="grid gap-5">
        <AvisoDeLectura falla={falla} />
        {leidas?.areas.length === 0 ? (
          <Tarjeta>
            <EstadoVacio
              icono={CookingPot}
              titulo="Sin áreas de trabajo"
              texto="Crea áreas de trabajo para organizar los pedidos por estaciones"
            >
              <Button onClick={nueva}>Crear primera área</Button>
            </EstadoVacio>
          </Tarjeta>
        ) : (
          <div className="grid gap-4 sm:grid-cols-[repeat(auto-fill,minmax(20rem,1fr))]">
            {leidas
              ? leidas.areas.map((area) => {
                  const productos = leidas.productos.get(area.id) ?? 0
                  return (
                    <TarjetaArea
                      key={area.id}
                      area={area}
                      productos={productos}
                      conComandera={usaComandera}
                      onVer={() => verCocinaDeArea(area.pin_code)}
                      onEditar={() => setAbierto({ tipo: 'area', area })}
                      onEliminar={() => eliminarAreaCocina(area.id, productos)}
                      onAlternar={() => alternarAreaCocina(area)}
                      onImpresora={() => setAbierto({ tipo: 'impresora', area })}
                    />
                  )
                })
              : [0, 1, 2].map((lugar) => <Esqueleto key={lugar} className="h-48 rounded-xl" />)}
          </div>
        )}
        <TarjetaComandera />
        <TarjetaTiemposCocina />
        {leidas && leidas.areas.length > 0 && <TarjetaAreasPorPlatillo areas={leidas.areas} />}
      </div>
      {abierto?.tipo === 'area' && branchId && (
        <DialogoAreaCocina
          branchId={branchId}
          area={abierto.area}
          areas={leidas?.areas ?? []}
          onGuardada={cargarAreasCocina}
          onCerrar={cerrar}
        />
      )}
      {abierto?.tipo === 'impresora' && (
        <DialogoImpresoraArea
          area={abierto.area}
          onGuardada={() => {
            void cargarAreasCocina()
            void refrescar()
          }}
          onCerrar={cerrar}
        />
      )}
    </Layout>
  )
}
