import { Copy, Megaphone, Users } from 'lucide-react'
import { useMemo, useState } from 'react'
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
import { ORDENES, type OrdenDeClientes, ordenarClientes } from '@/ordering/clientes/ordenarClientes.ts'
import { Paginador } from '@/ordering/clientes/Paginador.tsx'
import {
  SEGMENTOS_CLIENTE,
  type SegmentoCliente,
  segmentoCliente,
} from '@/ordering/clientes/segmentosCliente.ts'
import { sePuedeBorrar } from '@/ordering/clientes/sePuedeBorrar.ts'
import { telefonosParaPromos } from '@/ordering/clientes/telefonosParaPromos.ts'
import { useLibroDeClientes } from '@/ordering/clientes/useLibroDeClientes.ts'
import {
  buscarClientes,
  CLIENTES_POR_PAGINA,
  esDePestana,
  PESTANAS_DE_CUENTA,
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

const MINUTO_MS = 60_000
const NADIE: readonly Cliente[] = []
const opcionesDeOrden = (Object.keys(ORDENES) as OrdenDeClientes[]).map((valor) => ({
  valor,
  etiqueta: ORDENES[valor].etiqueta,
}))
const sumar = (clientes: readonly Cliente[], cifra: 'totalOrders' | 'totalSpent') =>
  clientes.reduce((suma, { stats }) => suma + stats[cifra], 0)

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
  const sinElegir = !busqueda && pestana === 'todos' && segmento === 'todos' && orden === 'recent'
  const { clientes, hallados, falla, releer } = useLibroDeClientes(busqueda, sinElegir)
  const libro = clientes ?? hallados ?? NADIE
  const [tramite, setTramite] = useState<TramiteDeCliente | null>(null)
  const [escribiendo, setEscribiendo] = useState(false)

  // Sorted first and narrowed after: a large book is sorted once, and not at every letter that is typed.
  const ordenados = useMemo(() => ordenarClientes(libro, orden), [libro, orden])
  const grupo = useMemo(
    () => ordenados.filter((uno) => esDePestana(uno, pestana) && segmentoCliente(uno, segmento, ahora)),
    [ordenados, pestana, segmento, ahora],
  )
  const enVista = useMemo(() => buscarClientes(grupo, busqueda), [grupo, busqueda])
  const cuantos = useMemo(
    () =>
      clientes && {
        pestanas: PESTANAS_DE_CUENTA.map(
          ({ valor }) => clientes.filter((uno) => esDePestana(uno, valor)).length,
        ),
        segmentos: SEGMENTOS_CLIENTE.map(
          ({ id }) => clientes.filter((uno) => segmentoCliente(uno, id, ahora)).length,
        ),
      },
    [clientes, ahora],
  )
  const cifras = useMemo(
    () => ({
      Clientes: grupo.length,
      Pedidos: sumar(grupo, 'totalOrders'),
      Ingresos: formatearMoneda(sumar(grupo, 'totalSpent'), 'lista'),
    }),
    [grupo],
  )

  const filtros = [pestana, segmento, busqueda, orden].join('\n')
  const [elegida, setElegida] = useState({ filtros, pagina: 1 })
  if (elegida.filtros !== filtros) setElegida({ filtros, pagina: 1 })
  const paginas = Math.ceil(enVista.length / CLIENTES_POR_PAGINA)
  // The last page may have gone with its last customer.
  const pagina = Math.max(1, Math.min(paginas, elegida.pagina))
  const primero = (pagina - 1) * CLIENTES_POR_PAGINA
  const deLaPagina = enVista.slice(primero, primero + CLIENTES_POR_PAGINA)

  async function copiarTelefonos(): Promise<void> {
    const telefonos = telefonosParaPromos(enVista, libro)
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
        items={Object.entries(cifras).map(([etiqueta, valor]) => ({
          etiqueta,
          valor: clientes ? valor : '—',
        }))}
        className="mb-4"
      />
      <Pestanas value={pestana} onValueChange={fijarPestana}>
        <ListaPestanas aria-label="Cuenta en el sitio">
          {PESTANAS_DE_CUENTA.map(({ valor, etiqueta }, lugar) => (
            <Pestana key={valor} value={valor}>
              {conCuenta(etiqueta, cuantos?.pestanas[lugar])}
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
              opciones={SEGMENTOS_CLIENTE.map(({ id, etiqueta }, lugar) => ({
                valor: id,
                etiqueta: conCuenta(etiqueta, cuantos?.segmentos[lugar]),
              }))}
            />
            {clientes && segmento !== 'todos' && (
              <Button variant="outline" onClick={() => void copiarTelefonos()}>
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
              opciones={opcionesDeOrden}
              placeholder="Ordenar"
              aria-label="Ordenar"
              className="w-36 shrink-0 text-sm sm:w-44"
            />
          </div>
          <AvisoDeLectura falla={falla} />
          {!clientes && !hallados ? (
            <EsqueletoLista />
          ) : enVista.length === 0 ? (
            <EstadoVacio
              icono={Users}
              titulo={busqueda ? 'No se encontraron clientes' : 'No hay clientes registrados'}
            />
          ) : (
            <>
              <ListaClientes
                clientes={deLaPagina}
                ahora={ahora}
                onAbrir={abrir('detalle')}
                onHistorial={abrir('historial')}
                onEditar={abrir('edicion')}
                onEliminar={(cliente) => sePuedeBorrar(cliente) && abrir('borrado')(cliente)}
              />
              <Paginador
                pagina={pagina}
                cuantas={paginas}
                onCambio={(una) => setElegida({ filtros, pagina: una })}
              />
              {clientes && (
                <p className="text-center text-sm text-muted-foreground tabular-nums">
                  {formatearNumero(primero + 1)} - {formatearNumero(primero + deLaPagina.length)} de{' '}
                  {formatearNumero(enVista.length)}
                </p>
              )}
            </>
          )}
        </PanelPestana>
      </Pestanas>
      {tramite && <DialogosDeCliente tramite={tramite} onTramite={setTramite} releer={releer} />}
      {escribiendo && (
        <DialogoCorreoMasivo
          clientes={clientes ? enVista : NADIE}
          libro={libro}
          onCerrar={() => setEscribiendo(false)}
        />
      )}
    </Layout>
  )
}
