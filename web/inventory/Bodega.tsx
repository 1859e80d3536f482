import { Warehouse } from 'lucide-react'
import { AvisoDeLectura } from '@/core/backend/AvisoDeLectura.tsx'
import { useLectura } from '@/core/backend/useLectura.ts'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { idEmpresaActual } from '@/core/empresa/empresaActual.ts'
import { Layout } from '@/core/marco/Layout.tsx'
import { PageHeader } from '@/core/marco/PageHeader.tsx'
import { StatStrip } from '@/core/marco/StatStrip.tsx'
import { useTabParam } from '@/core/navegacion/useTabParam.ts'
import { type BodegaLeida, estaBaja, valorDeInventario } from '@/inventory/bodega/BodegaLeida.ts'
import { ExistenciasBodega } from '@/inventory/bodega/ExistenciasBodega.tsx'
import { leerBodega } from '@/inventory/bodega/leerBodega.ts'
import { MovimientosBodega } from '@/inventory/bodega/MovimientosBodega.tsx'
import { FormularioCompra } from '@/inventory/compras/FormularioCompra.tsx'
import { ListaCompras } from '@/inventory/compras/ListaCompras.tsx'
import { FormularioTraspaso } from '@/inventory/traspasos/FormularioTraspaso.tsx'
import { ListaTraspasos } from '@/inventory/traspasos/ListaTraspasos.tsx'
import { EsqueletoLista } from '@/ui/EsqueletoLista.tsx'
import { ListaPestanas, PanelPestana, Pestana, Pestanas } from '@/ui/Pestanas.tsx'

/** The warehouse that supplies the branches. */
export default function Bodega() {
  const [tab, setTab] = useTabParam('existencias')
  const {
    datos: bodega,
    falla,
    cargar,
  } = useLectura({
    clave: ['bodega', idEmpresaActual()],
    leer: leerBodega,
    alFallar: 'No se pudo leer la bodega',
  })
  const recargarBodega = () => cargar()

  return (
    <Layout>
      <PageHeader titulo="Bodega central" icono={Warehouse} />
      <div className="grid grid-cols-1 gap-5">
        <AvisoDeLectura falla={falla} />
        <Cifras bodega={bodega} />
        <Pestanas value={tab} onValueChange={setTab}>
          <ListaPestanas>
            <Pestana value="existencias">Existencias</Pestana>
            <Pestana value="entrada">Entrada</Pestana>
            <Pestana value="envio">Enviar a sucursal</Pestana>
            <Pestana value="historial">Historial</Pestana>
          </ListaPestanas>
          {bodega ? (
            <>
              <PanelPestana value="existencias">
                <ExistenciasBodega bodega={bodega} onAjustado={recargarBodega} />
              </PanelPestana>
              {/* The forms stay as they are while somebody looks something up in another tab. */}
              <PanelPestana forceMount value="entrada" className="data-[state=inactive]:hidden">
                <FormularioCompra
                  bodega={bodega}
                  releer={recargarBodega}
                  onRegistrada={() => setTab('existencias')}
                />
              </PanelPestana>
              <PanelPestana forceMount value="envio" className="data-[state=inactive]:hidden">
                <FormularioTraspaso
                  bodega={bodega}
                  releer={recargarBodega}
                  onEnviado={() => setTab('historial')}
                />
              </PanelPestana>
              <PanelPestana value="historial" className="grid grid-cols-1 gap-5">
                <ListaTraspasos traspasos={bodega.traspasos} onCambio={recargarBodega} />
                <ListaCompras bodegaId={bodega.id} compras={bodega.compras} onCambio={recargarBodega} />
                <MovimientosBodega movimientos={bodega.movimientos} />
              </PanelPestana>
            </>
          ) : (
            <PanelPestana value={tab}>
              <EsqueletoLista />
            </PanelPestana>
          )}
        </Pestanas>
      </div>
    </Layout>
  )
}

function Cifras({ bodega }: { readonly bodega: BodegaLeida | undefined }) {
  const bajas = bodega?.existencias.filter(estaBaja).length
  return (
    <StatStrip
      items={[
        {
          etiqueta: 'Valor del inventario',
          valor: bodega ? formatearMoneda(valorDeInventario(bodega.existencias)) : '—',
        },
        {
          etiqueta: 'Insumos en o bajo el mínimo',
          valor: bajas ?? '—',
          ...(bajas ? { tono: 'warning' as const } : {}),
        },
        {
          etiqueta: 'Envíos en camino',
          valor: bodega?.traspasos.filter(({ estado }) => estado === 'enviado').length ?? '—',
        },
      ]}
    />
  )
}
