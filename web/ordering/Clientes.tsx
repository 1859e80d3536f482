import { Copy, Megaphone, Users } from 'lucide-react'
import { useState } from 'react'
import { AvisoDeLectura } from '@/core/backend/AvisoDeLectura.tsx'
import { formatearNumero } from '@/core/cantidades/formatearNumero.ts'
import { useAhora } from '@/core/conexion/useAhora.ts'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { Layout } from '@/core/marco/Layout.tsx'
import { PageHeader } from '@/core/marco/PageHeader.tsx'
import { StatStrip } from '@/core/marco/StatStrip.tsx'
import { useTabParam } from '@/core/navegacion/useTabParam.ts'
import type { Cliente } from '@/ordering/clientes/Cliente.ts'
import { DialogosDeCliente, type TramiteDeCliente } from '@/ordering/clientes/DialogosDeCliente.tsx'
import { ListaClientes } from '@/ordering/clientes/ListaClientes.tsx'
import type { ContactosDelLibro } from '@/ordering/clientes/leerClientes.ts'
import { Paginador } from '@/ordering/clientes/Paginador.tsx'
import { sePuedeBorrar } from '@/ordering/clientes/sePuedeBorrar.ts'
import { telefonosParaPromos } from '@/ordering/clientes/telefonosParaPromos.ts'
import { useLibroDeClientes } from '@/ordering/clientes/useLibroDeClientes.ts'
import {
  CLIENTES_POR_PAGINA,
  ORDENES_DE_CLIENTES,
  type OrdenDeClientes,
  PESTANAS_DE_CUENTA,
  SEGMENTOS_CLIENTE,
  type SegmentoCliente,
} from '@/ordering/clientes/vistaDelLibro.ts'
import { DialogoCorreoMasivo } from '@/ordering/correo/DialogoCorreoMasivo.tsx'
import { avisar } from '@/ui/avisos.tsx'
import { Button } from '@/ui/Button.tsx'
import { copiarTexto } from '@/ui/copiarTexto.ts'
import { EntradaBusqueda } from '@/ui/EntradaBusqueda.tsx'
import { EsqueletoLista } from '@/ui/EsqueletoLista.tsx'
import { EstadoVacio } from '@/ui/EstadoVacio.tsx'
import { Fichas } from '@/ui/Fichas.tsx'
import { ListaPestanas, PanelPestana, Pestana, Pestanas } from '@/ui/Pestanas.tsx'
import { Selector } from '@/ui/Selector.tsx'
import { unirClases } from '@/ui/unirClases.ts'

const MINUTO_MS = 60_000

const conCuenta = (etiqueta: string, cuantos: number | undefined) =>
  cuantos === undefined ? etiqueta : `${etiqueta} (${formatearNumero(cuantos)})`

/** The restaurant's customer book. */
export default function Clientes() {
  const ahora = useAhora(MINUTO_MS)
  const [pestana, fijarPestana] = useTabParam('todos')
  const [segmento, setSegmento] = useState<SegmentoCliente>('todos')
  const [escrito, setEscrito] = useState('')
  // Numbers are shown in groups, and kept without.
  const busqueda = /\p{L}/u.test(escrito) ? escrito : escrito.replaceAll(' ', '')
  const [orden, setOrden] = useState<OrdenDeClientes>('recent')
  const [tramite, setTramite] = useState<TramiteDeCliente | null>(null)
  const [escribiendo, setEscribiendo] = useState(false)

  const vista = { pestana, segmento, busqueda, orden }
  const filtros = Object.values(vista).join('\n')
  const [elegida, setElegida] = useState({ filtros, pagina: 1 })
  if (elegida.filtros !== filtros) setElegida({ filtros, pagina: 1 })
  const { lista, cifras, grupo, atrasados, contactos, falla, releer } = useLibroDeClientes(
    vista,
    elegida.pagina,
    escribiendo || segmento !== 'todos',
  )
  // Nobody on a slow line takes the list before for the one that he has just chosen.
  const tenue = atrasados && 'opacity-50 transition-opacity delay-300'
  const paginas = Math.ceil((lista?.total ?? 0) / CLIENTES_POR_PAGINA)

  async function copiarTelefonos(contactos: ContactosDelLibro): Promise<void> {
    const telefonos = telefonosParaPromos(contactos)
    if (telefonos.length === 0) {
      return avisar.error('Sin teléfonos', { descripcion: 'Nadie en esta lista acepta promociones.' })
    }
    if (await copiarTexto(telefonos.join('\n'))) {
      avisar.exito(telefonos.length === 1 ? '1 teléfono copiado' : `${telefonos.length} teléfonos copiados`, {
        descripcion: 'No incluye a quien rechazó promociones.',
      })
    }
  }

  const abrir = (tipo: TramiteDeCliente['tipo']) => (cliente: Cliente) => setTramite({ tipo, cliente })
  return (
    <Layout>
      <PageHeader titulo="Clientes" icono={Users}>
        <Button variant="outline" onClick={() => setEscribiendo(true)}>
          <Megaphone aria-hidden />
          Email masivo
        </Button>
      </PageHeader>
      <StatStrip
        items={[
          { etiqueta: 'Clientes', valor: grupo ? grupo.clientes : '—' },
          { etiqueta: 'Pedidos', valor: grupo ? grupo.pedidos : '—' },
          { etiqueta: 'Ingresos', valor: grupo ? formatearMoneda(grupo.gastado, 'lista') : '—' },
        ]}
        className={unirClases('mb-4', tenue)}
      />
      <Pestanas value={pestana} onValueChange={fijarPestana}>
        <ListaPestanas aria-label="Cuenta en el sitio">
          {PESTANAS_DE_CUENTA.map(({ valor, etiqueta }) => (
            <Pestana key={valor} value={valor}>
              {conCuenta(etiqueta, cifras?.pestanas[valor])}
            </Pestana>
          ))}
        </ListaPestanas>
        <PanelPestana value={pestana} className="grid grid-cols-1 gap-4 pt-4">
          <div className="flex flex-wrap items-center gap-x-4 gap-y-2">
            <Fichas
              etiqueta="Grupo"
              discretas
              valor={segmento}
              onCambio={setSegmento}
              opciones={SEGMENTOS_CLIENTE.map(({ id, etiqueta }) => ({
                valor: id,
                etiqueta: conCuenta(etiqueta, cifras?.grupos[id]),
              }))}
            />
            {segmento !== 'todos' && (
              <Button
                variant="outline"
                disabled={!contactos}
                onClick={() => contactos && void copiarTelefonos(contactos)}
              >
                <Copy aria-hidden />
                Copiar teléfonos
              </Button>
            )}
          </div>
          <div className="flex gap-2 sm:gap-3">
            <EntradaBusqueda
              valor={escrito}
              onCambio={setEscrito}
              placeholder="Buscar nombre o teléfono..."
              aria-label="Buscar nombre o teléfono"
              className="min-w-0 grow"
            />
            <Selector
              valor={orden}
              onCambio={setOrden}
              opciones={ORDENES_DE_CLIENTES}
              placeholder="Ordenar"
              aria-label="Ordenar"
              className="w-36 shrink-0 text-sm sm:w-44"
            />
          </div>
          <AvisoDeLectura falla={falla} />
          {!lista ? (
            <EsqueletoLista />
          ) : lista.total === 0 ? (
            <EstadoVacio
              icono={Users}
              titulo={busqueda ? 'No se encontraron clientes' : 'No hay clientes registrados'}
            />
          ) : (
            <div aria-busy={atrasados} className={unirClases('grid grid-cols-1 gap-4', tenue)}>
              <ListaClientes
                clientes={lista.clientes}
                ahora={ahora}
                onAbrir={abrir('detalle')}
                onHistorial={abrir('historial')}
                onEditar={abrir('edicion')}
                onEliminar={(cliente) => sePuedeBorrar(cliente) && abrir('borrado')(cliente)}
              />
              <Paginador
                pagina={Math.min(elegida.pagina, paginas)}
                cuantas={paginas}
                onCambio={(una) => setElegida({ filtros, pagina: una })}
              />
              <p className="text-center text-sm text-muted-foreground tabular-nums">
                {formatearNumero(lista.primero)} -{' '}
                {formatearNumero(lista.primero + lista.clientes.length - 1)} de {formatearNumero(lista.total)}
              </p>
            </div>
          )}
        </PanelPestana>
      </Pestanas>
      {tramite && <DialogosDeCliente tramite={tramite} onTramite={setTramite} onCambio={releer} />}
      {escribiendo && <DialogoCorreoMasivo contactos={contactos} onCerrar={() => setEscribiendo(false)} />}
    </Layout>
  )
}
