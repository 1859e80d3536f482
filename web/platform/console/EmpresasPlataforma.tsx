/*
 * Lists the restaurants page by page, with search, creation dates and order as filters. The
 * filters live in the query of the address: leerFiltros takes them from there, they form the key
 * and the arguments of the reading, and a change goes back into the address through conFiltro. So
 * the address is the one source of what is shown, and loading it again asks for the same list. The
 * search field alone keeps a draft of its own until it is submitted.
 */
import { useState } from 'react'
import { Link, useSearchParams } from 'react-router'
import { useLectura } from '@/core/backend/useLectura.ts'
import { EntradaFecha } from '@/core/fechas/EntradaFecha.tsx'
import { PageHeader } from '@/core/marco/PageHeader.tsx'
import { cuantos } from '@/core/texto/cuantos.ts'
import { FallaPlataforma } from '@/platform/console/FallaPlataforma.tsx'
import { fechaPlataforma } from '@/platform/console/fechaPlataforma.ts'
import {
  conFiltro,
  EMPRESAS_POR_PAGINA,
  type FiltrosEmpresas,
  leerFiltros,
  ORDENES_DE_EMPRESAS,
} from '@/platform/console/filtrosEmpresas.ts'
import { llamarPlataforma } from '@/platform/console/llamarPlataforma.ts'
import { monedaPlataforma } from '@/platform/console/monedaPlataforma.ts'
import { numeroPlataforma } from '@/platform/console/numeroPlataforma.ts'
import type { EmpresaListada } from '@/platform/console/RespuestasPlataforma.ts'
import { Button } from '@/ui/Button.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { Cargando } from '@/ui/Cargando.tsx'
import { Entrada } from '@/ui/Entrada.tsx'
import { Selector } from '@/ui/Selector.tsx'
import { Celda, CeldaTitulo, Fila, Tabla } from '@/ui/Tabla.tsx'

/**
 * Data comes first, then the failure, then the loading sign, so the error takes the place of the
 * table only while there is no data for these filters.
 */
export default function EmpresasPlataforma() {
  const [consulta, setConsulta] = useSearchParams()
  const filtros = leerFiltros(consulta)
  // Each set of filters has a reading of its own: an answer that comes after they changed is nobody's.
  const { datos, falla, causa } = useLectura({
    clave: ['plataforma_empresas', filtros],
    // Empty filters go out as null rather than as empty text. Pages count from 0: page 0 skips
    // nothing, and page 2 skips twice EMPRESAS_POR_PAGINA.
    leer: () =>
      llamarPlataforma('plataforma_empresas', {
        p_buscar: filtros.q || null,
        p_creada_desde: filtros.desde || null,
        p_creada_hasta: filtros.hasta || null,
        p_orden: filtros.orden,
        p_limit: EMPRESAS_POR_PAGINA,
        p_offset: filtros.p * EMPRESAS_POR_PAGINA,
      }),
  })
  // Writes one filter into the address as text, which is why the page number is turned into a
  // string below. Replacing the entry in the browser's history lets the back button leave the list
  // instead of walking through every filter tried.
  const cambiar = (clave: keyof FiltrosEmpresas, valor: string) =>
    setConsulta(conFiltro(consulta, clave, valor), { replace: true })

  return (
    <>
      <PageHeader titulo="Empresas" />
      <div className="mb-5 grid grid-cols-2 gap-3 md:grid-cols-[minmax(0,2fr)_repeat(3,minmax(0,1fr))]">
        <Buscador q={filtros.q} onBuscar={(q) => cambiar('q', q)} />
        <Campo etiqueta="Creada desde">
          <EntradaFecha valor={filtros.desde} onCambio={(dia) => cambiar('desde', dia)} />
        </Campo>
        <Campo etiqueta="hasta">
          <EntradaFecha valor={filtros.hasta} onCambio={(dia) => cambiar('hasta', dia)} />
        </Campo>
        <Campo etiqueta="Orden" className="max-md:col-span-2 max-md:[&>label]:sr-only">
          <Selector
            valor={filtros.orden}
            onCambio={(orden) => cambiar('orden', orden)}
            opciones={ORDENES_DE_EMPRESAS}
          />
        </Campo>
      </div>
      {datos ? (
        <>
          <TablaDeEmpresas empresas={datos.rows} />
          <Paginas pagina={filtros.p} total={datos.total} onCambio={(p) => cambiar('p', String(p))} />
        </>
      ) : falla ? (
        <FallaPlataforma causa={causa} />
      ) : (
        <Cargando />
      )}
    </>
  )
}

/**
 * The search field's link to the address: the term in force, and the way to set another.
 */
interface BuscadorProps {
  readonly q: string
  readonly onBuscar: (q: string) => void
}

/**
 * Searches on submit and not at each key, so typing neither changes the address nor starts a
 * reading.
 */
function Buscador({ q, onBuscar }: BuscadorProps) {
  const [texto, setTexto] = useState(q)
  // The term from the address that the field last took over, kept to notice when it changes.
  const [buscado, setBuscado] = useState(q)
  // Follows the address when its term changes from outside, as by a link to the list without
  // filters. Typing leaves q alone, so the draft survives other renders. React repeats the render
  // at once when state is set during it; buscado must be set here too, or the condition would stay
  // true and the renders would not end.
  if (q !== buscado) {
    setBuscado(q)
    setTexto(q)
  }
  return (
    <form
      className="max-md:col-span-2"
      onSubmit={(evento) => {
        // Keeps the browser from sending the form and loading the page anew.
        evento.preventDefault()
        // Blanks at the ends are dropped, so “ taco ” searches for “taco”; a field of blanks alone
        // clears the term.
        onBuscar(texto.trim())
      }}
    >
      <Campo etiqueta="Buscar" className="max-md:[&>label]:sr-only">
        <Entrada
          type="search"
          enterKeyHint="search"
          autoComplete="off"
          placeholder="Nombre, slug, correo o dominio"
          value={texto}
          onChange={({ target }) => setTexto(target.value)}
        />
      </Campo>
    </form>
  )
}

/**
 * On narrow screens four of the six columns are hidden, and their values stand in small print
 * under the name and the amount instead. A new column therefore needs a place in both forms, and
 * the colSpan of the empty row has to grow with it.
 */
function TablaDeEmpresas({ empresas }: { readonly empresas: readonly EmpresaListada[] }) {
  return (
    <Tabla>
      <thead>
        <tr>
          <CeldaTitulo>Empresa</CeldaTitulo>
          <CeldaTitulo className="max-md:hidden">Creada</CeldaTitulo>
          <CeldaTitulo className="max-md:hidden">Última actividad</CeldaTitulo>
          <CeldaTitulo className="text-right max-md:hidden">Sucursales</CeldaTitulo>
          <CeldaTitulo className="text-right max-md:hidden">Pedidos 30 d</CeldaTitulo>
          <CeldaTitulo className="text-right">GMV 30 d</CeldaTitulo>
        </tr>
      </thead>
      <tbody>
        {empresas.map((empresa) => (
          <Fila key={empresa.id}>
            <Celda className="max-w-96 pt-0.5 pb-2.5 md:min-w-52">
              <Link
                to={`/plataforma/empresas/${empresa.id}`}
                className="flex min-h-9 items-center font-medium wrap-anywhere text-enfasis underline-offset-4 hover:underline pointer-coarse:min-h-11"
              >
                {empresa.name}
              </Link>
              <span className="block text-xs wrap-anywhere text-muted-foreground">
                {empresa.slug} · {empresa.dueno_email || 'sin dueño'}
              </span>
              <span className="block text-xs text-muted-foreground md:hidden">
                Creada {fechaPlataforma(empresa.created_at)} ·{' '}
                {cuantos(empresa.sucursales, 'sucursal', 'sucursales')}
                {empresa.ultima_actividad &&
                  ` · última actividad ${fechaPlataforma(empresa.ultima_actividad)}`}
              </span>
            </Celda>
            <Celda className="whitespace-nowrap max-md:hidden">{fechaPlataforma(empresa.created_at)}</Celda>
            <Celda className="whitespace-nowrap max-md:hidden">
              {fechaPlataforma(empresa.ultima_actividad)}
            </Celda>
            <Celda className="text-right max-md:hidden">{numeroPlataforma(empresa.sucursales)}</Celda>
            <Celda className="text-right max-md:hidden">{numeroPlataforma(empresa.pedidos_30d)}</Celda>
            <Celda className="text-right whitespace-nowrap">
              {monedaPlataforma(empresa.gmv_30d, empresa.currency)}
              <span className="block text-xs text-muted-foreground md:hidden">
                {numeroPlataforma(empresa.pedidos_30d)} {empresa.pedidos_30d === 1 ? 'pedido' : 'pedidos'}
              </span>
            </Celda>
          </Fila>
        ))}
        {empresas.length === 0 && (
          <tr>
            <Celda colSpan={6} className="py-10 text-muted-foreground md:text-center">
              Sin resultados
            </Celda>
          </tr>
        )}
      </tbody>
    </Tabla>
  )
}

/**
 * What the page buttons need to know; they hold no state, as the page number lives in the address.
 */
interface PaginasProps {
  /**
   * Counted from 0, like the offset in the reading.
   */
  readonly pagina: number
  /**
   * The restaurants over all pages, not those on this one.
   */
  readonly total: number
  readonly onCambio: (pagina: number) => void
}

/**
 * The next button is off once the pages up to this one cover the total. If a page held 50, a total
 * of 100 would end at page 1, since 2 × 50 reaches 100, and a total of 101 would still allow page
 * 2. With a total of 0 both buttons are off on page 0.
 */
function Paginas({ pagina, total, onCambio }: PaginasProps) {
  return (
    <nav aria-label="Páginas" className="mt-4 flex items-center gap-2">
      <p className="mr-auto text-sm text-muted-foreground tabular-nums">
        {numeroPlataforma(total)} {total === 1 ? 'empresa' : 'empresas'}
      </p>
      <Button variant="outline" disabled={pagina === 0} onClick={() => onCambio(pagina - 1)}>
        Anterior
      </Button>
      <Button
        variant="outline"
        disabled={(pagina + 1) * EMPRESAS_POR_PAGINA >= total}
        onClick={() => onCambio(pagina + 1)}
      >
        Siguiente
      </Button>
    </nav>
  )
}
