import { BookOpen, FilePlus2, FolderPlus } from 'lucide-react'
import { useState } from 'react'
import type { Articulo } from '@/admin/manuales/Articulo.ts'
import { articulosVisibles } from '@/admin/manuales/articulosVisibles.ts'
import type { Categoria } from '@/admin/manuales/Categoria.ts'
import { DialogoArticulo } from '@/admin/manuales/DialogoArticulo.tsx'
import { DialogoCategoria } from '@/admin/manuales/DialogoCategoria.tsx'
import { eliminarManual } from '@/admin/manuales/eliminarManual.ts'
import { LecturaArticulo } from '@/admin/manuales/LecturaArticulo.tsx'
import { ListaArticulos } from '@/admin/manuales/ListaArticulos.tsx'
import { ListaCategorias } from '@/admin/manuales/ListaCategorias.tsx'
import { leerArticulos, leerCategorias } from '@/admin/manuales/leerManuales.ts'
import { siguienteLugar } from '@/admin/manuales/siguienteLugar.ts'
import { AvisoDeLectura } from '@/core/backend/AvisoDeLectura.tsx'
import { useLectura } from '@/core/backend/useLectura.ts'
import { Layout } from '@/core/marco/Layout.tsx'
import { PageHeader } from '@/core/marco/PageHeader.tsx'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { Button } from '@/ui/Button.tsx'
import { EntradaBusqueda } from '@/ui/EntradaBusqueda.tsx'
import { EsqueletoLista } from '@/ui/EsqueletoLista.tsx'
import { EstadoVacio } from '@/ui/EstadoVacio.tsx'

/** What is being written; null is a new one. */
type Abierto =
  | { readonly tipo: 'categoria'; readonly categoria: Categoria | null }
  | { readonly tipo: 'articulo'; readonly articulo: Articulo | null }

/** The restaurant's written procedures. */
export default function Manuales() {
  const esAdmin = useAuth().role === 'admin'
  const categorias = useLectura({ clave: ['manuales', 'categorias'], leer: leerCategorias })
  const articulos = useLectura({ clave: ['manuales', 'articulos'], leer: leerArticulos })
  const [elegida, setElegida] = useState<string | null>(null)
  const [busqueda, setBusqueda] = useState('')
  const [leido, setLeido] = useState<Articulo | null>(null)
  const [abierto, setAbierto] = useState<Abierto | null>(null)
  const cerrar = () => setAbierto(null)
  const leidos = categorias.datos && articulos.datos

  function alGuardarArticulo(guardado: Articulo): void {
    cerrar()
    if (guardado.id === leido?.id) setLeido(guardado)
    void articulos.cargar()
  }

  async function eliminarCategoria({ id, name }: Categoria): Promise<void> {
    if (!(await eliminarManual('kb_categories', id, name))) return
    setElegida((actual) => (actual === id ? null : actual))
    void categorias.cargar()
    void articulos.cargar()
  }

  async function eliminarArticulo({ id, title }: Articulo): Promise<void> {
    if (await eliminarManual('kb_articles', id, title)) void articulos.cargar()
  }

  const visibles = articulosVisibles(articulos.datos ?? [], { categoria: elegida, busqueda, esAdmin })
  const nuevoArticulo = () => setAbierto({ tipo: 'articulo', articulo: null })

  return (
    <Layout>
      {leido ? (
        <LecturaArticulo
          articulo={leido}
          categoria={categorias.datos?.find(({ id }) => id === leido.category_id)?.name ?? ''}
          onVolver={() => setLeido(null)}
          onEditar={esAdmin ? () => setAbierto({ tipo: 'articulo', articulo: leido }) : undefined}
        />
      ) : (
        <>
          <PageHeader titulo="Manuales" icono={BookOpen}>
            {esAdmin && (
              <>
                <Button
                  variant="outline"
                  disabled={!leidos}
                  onClick={() => setAbierto({ tipo: 'categoria', categoria: null })}
                >
                  <FolderPlus aria-hidden />
                  Nueva categoría
                </Button>
                <Button disabled={!leidos} onClick={nuevoArticulo}>
                  <FilePlus2 aria-hidden />
                  Nuevo artículo
                </Button>
              </>
            )}
          </PageHeader>
          <div className="grid grid-cols-1 gap-4">
            <EntradaBusqueda
              aria-label="Buscar artículos"
              placeholder="Buscar artículos..."
              valor={busqueda}
              onCambio={setBusqueda}
            />
            <AvisoDeLectura falla={categorias.falla || articulos.falla} />
            {categorias.datos && articulos.datos ? (
              <div className="grid grid-cols-1 items-start gap-4 lg:grid-cols-[17rem_1fr]">
                <ListaCategorias
                  categorias={categorias.datos}
                  articulos={articulos.datos}
                  elegida={elegida}
                  onElegir={setElegida}
                  esAdmin={esAdmin}
                  onEditar={(categoria) => setAbierto({ tipo: 'categoria', categoria })}
                  onEliminar={eliminarCategoria}
                />
                {visibles.length > 0 ? (
                  <ListaArticulos
                    articulos={visibles}
                    categorias={categorias.datos}
                    esAdmin={esAdmin}
                    onLeer={setLeido}
                    onEditar={(articulo) => setAbierto({ tipo: 'articulo', articulo })}
                    onEliminar={eliminarArticulo}
                  />
                ) : (
                  <EstadoVacio
                    icono={BookOpen}
                    titulo={busqueda ? 'No se encontraron artículos' : 'No hay artículos en esta categoría'}
                  >
                    {esAdmin && !busqueda && <Button onClick={nuevoArticulo}>Crear primer artículo</Button>}
                  </EstadoVacio>
                )}
              </div>
            ) : (
              <EsqueletoLista />
            )}
          </div>
        </>
      )}
      {abierto?.tipo === 'categoria' && (
        <DialogoCategoria
          categoria={abierto.categoria}
          lugar={siguienteLugar(categorias.datos ?? [])}
          onGuardada={() => void categorias.cargar()}
          onCerrar={cerrar}
        />
      )}
      {abierto?.tipo === 'articulo' && (
        <DialogoArticulo
          articulo={abierto.articulo}
          categoriaInicial={elegida}
          categorias={categorias.datos ?? []}
          articulos={articulos.datos ?? []}
          onGuardado={alGuardarArticulo}
          onCerrar={cerrar}
        />
      )}
    </Layout>
  )
}
