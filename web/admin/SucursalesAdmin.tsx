import { Plus, Store } from 'lucide-react'
import { useState } from 'react'
import { DialogoEliminarSucursal } from '@/admin/sucursales/DialogoEliminarSucursal.tsx'
import { DialogoSucursal } from '@/admin/sucursales/DialogoSucursal.tsx'
import { DialogoZonaReparto } from '@/admin/sucursales/DialogoZonaReparto.tsx'
import { leerSucursalesGuardadas } from '@/admin/sucursales/leerSucursalesGuardadas.ts'
import type { SucursalGuardada } from '@/admin/sucursales/SucursalGuardada.ts'
import { TablaSucursales } from '@/admin/sucursales/TablaSucursales.tsx'
import { AvisoDeLectura } from '@/core/backend/AvisoDeLectura.tsx'
import { useLectura } from '@/core/backend/useLectura.ts'
import { Layout } from '@/core/marco/Layout.tsx'
import { PageHeader } from '@/core/marco/PageHeader.tsx'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { Button } from '@/ui/Button.tsx'
import { EsqueletoLista } from '@/ui/EsqueletoLista.tsx'

type Abierto =
  | { readonly tipo: 'nueva' }
  | { readonly tipo: 'edicion' | 'zona' | 'baja'; readonly sucursal: SucursalGuardada }

/** The restaurant's branches: what each is called, where it stands, how far it delivers. */
export default function SucursalesAdmin() {
  const { recargarSucursales } = useBranch()
  const {
    datos: sucursales,
    falla,
    cargar: cargarSucursales,
  } = useLectura({
    clave: ['sucursales-guardadas'],
    leer: leerSucursalesGuardadas,
    alFallar: 'Error al cargar sucursales',
  })
  const [abierto, setAbierto] = useState<Abierto | null>(null)
  const cerrar = () => setAbierto(null)

  function alGuardar(): void {
    cerrar()
    void cargarSucursales()
    void recargarSucursales()
  }

  return (
    <Layout>
      <PageHeader titulo="Sucursales" icono={Store}>
        <Button onClick={() => setAbierto({ tipo: 'nueva' })} disabled={!sucursales}>
          <Plus aria-hidden />
          <span>
            Nueva<span className="max-sm:sr-only"> Sucursal</span>
          </span>
        </Button>
      </PageHeader>
      <section aria-labelledby="listado" className="@container grid grid-cols-1 gap-3">
        <h2 id="listado" className="font-semibold">
          Listado
        </h2>
        <AvisoDeLectura falla={falla} />
        {sucursales ? (
          <TablaSucursales
            sucursales={sucursales}
            onZona={(sucursal) => setAbierto({ tipo: 'zona', sucursal })}
            onEditar={(sucursal) => setAbierto({ tipo: 'edicion', sucursal })}
            onEliminar={(sucursal) => setAbierto({ tipo: 'baja', sucursal })}
          />
        ) : (
          <EsqueletoLista filas={3} />
        )}
      </section>
      {(abierto?.tipo === 'nueva' || abierto?.tipo === 'edicion') && (
        <DialogoSucursal
          sucursal={abierto.tipo === 'nueva' ? null : abierto.sucursal}
          lugar={sucursales?.length ?? 0}
          onGuardado={alGuardar}
          onCerrar={cerrar}
        />
      )}
      {abierto?.tipo === 'zona' && (
        <DialogoZonaReparto sucursal={abierto.sucursal} onGuardado={alGuardar} onCerrar={cerrar} />
      )}
      {abierto?.tipo === 'baja' && (
        <DialogoEliminarSucursal sucursal={abierto.sucursal} onEliminada={alGuardar} onCerrar={cerrar} />
      )}
    </Layout>
  )
}
