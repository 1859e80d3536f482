/*
 * Opens a dialog with a dish's photo, description and recipe. Mounting the component starts the
 * query; leerProducto asks for the product row and the recipe side by side and folds both into one
 * object, which Detalle then spreads into props. A part that could not be read arrives as null or
 * empty and its section is simply not drawn, so the cook still sees the rest.
 */
import { useQuery } from '@tanstack/react-query'
import { ImageOff } from 'lucide-react'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { formatearMedida } from '@/core/cantidades/unidades.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import { Foto } from '@/core/imagenes/Foto.tsx'
import { cuantos } from '@/core/texto/cuantos.ts'
import { Dialogo } from '@/ui/Dialogo.tsx'
import { Esqueleto } from '@/ui/Esqueleto.tsx'
import { Insignia } from '@/ui/Insignia.tsx'

interface DetalleProductoCocinaProps {
  /**
   * Null for a dish with no product behind it: the dialog still opens under its name, with nothing
   * to look up.
   */
  readonly productId: string | null
  readonly nombre: string
  /**
   * The dialog is rendered permanently open, so closing it depends on the parent ceasing to render
   * this component.
   */
  readonly onCerrar: () => void
}

/** What a dish looks like and what goes into it. */
export function DetalleProductoCocina({ productId, nombre, onCerrar }: DetalleProductoCocinaProps) {
  const { data, isPending } = useQuery({
    queryKey: ['cocina-producto', productId],
    // Backend errors do not reject here, because leerProducto turns them into empty fields; no
    // error state is read from the query.
    queryFn: () => leerProducto(productId),
  })
  return (
    <Dialogo abierto onCambio={onCerrar} titulo={nombre}>
      {isPending ? (
        <div role="status" aria-label="Cargando" className="grid gap-5">
          <Esqueleto className="h-40 rounded-xl" />
          <Esqueleto className="h-14" />
        </div>
      ) : (
        <Detalle nombre={nombre} {...data} />
      )}
    </Dialogo>
  )
}

/**
 * Derived from the reader, so a field added there reaches the props of Detalle without a second
 * declaration.
 */
type Producto = Awaited<ReturnType<typeof leerProducto>>

/**
 * Partial because data may be undefined, and spreading that passes no props. The default for
 * receta keeps the length checks below working in that case.
 */
function Detalle({
  nombre,
  imagen,
  descripcion,
  receta = [],
}: Partial<Producto> & { readonly nombre: string }) {
  // The closing sentence appears only when both description and recipe are missing; a photo alone
  // does not prevent it.
  return (
    <div className="grid gap-5 text-lg">
      <Foto
        url={imagen ?? null}
        medida={640}
        alt={nombre}
        className="max-h-80 w-full rounded-xl bg-muted object-cover"
        repuesto={
          <p className="grid h-40 place-content-center justify-items-center gap-2 rounded-xl bg-muted text-muted-foreground">
            <ImageOff aria-hidden className="size-8" />
            Sin imagen
          </p>
        }
      />
      {descripcion && (
        <section>
          <h3 className="mb-1 font-semibold">Descripción</h3>
          <p className="text-pretty text-muted-foreground">{descripcion}</p>
        </section>
      )}
      {receta.length > 0 && (
        <section>
          <h3 className="mb-1 flex items-center gap-2 font-semibold">
            Receta <Insignia className="text-sm">{cuantos(receta.length, 'ingrediente')}</Insignia>
          </h3>
          <ul className="divide-y">
            {receta.map(({ id, nombre: ingrediente, cantidad, unidad, notas }) => (
              <li key={id} className="flex justify-between gap-4 py-2">
                <span className="min-w-0">
                  {ingrediente}
                  {notas && <span className="block text-base text-muted-foreground">{notas}</span>}
                </span>
                <span className="font-semibold whitespace-nowrap tabular-nums">
                  {formatearMedida(cantidad, unidad)}
                </span>
              </li>
            ))}
          </ul>
        </section>
      )}
      {!descripcion && receta.length === 0 && (
        <p className="text-muted-foreground">No hay descripción ni receta registrada para este producto.</p>
      )}
    </div>
  )
}

interface RenglonDeReceta {
  readonly id: string
  readonly nombre: string
  readonly cantidad: number
  readonly unidad: string
  readonly notas: string | null
}

/** Parts that cannot be read are left out. */
async function leerProducto(id: string | null) {
  // Without an id no request is made, and the result has the same shape as a read that found
  // nothing.
  if (!id) return { imagen: null, descripcion: null, receta: [] }
  // One signal for both requests, so they share a single time limit instead of having one each.
  const limite = limiteDeEspera()
  // Neither request uses throwOnError, so a failure leaves its data null and does not take the
  // other down with it. maybeSingle likewise gives null, not an error, when no product matches.
  const [producto, receta] = await Promise.all([
    clienteBackend
      .from('products')
      .select('description, image_url')
      .eq('id', id)
      .abortSignal(limite)
      .maybeSingle(),
    clienteBackend.rpc('receta_de_platillo', { p_product: id }).abortSignal(limite),
  ])
  // The cast only informs the compiler: the rows are not checked at run time against
  // RenglonDeReceta.
  return {
    imagen: producto.data?.image_url ?? null,
    descripcion: producto.data?.description ?? null,
    receta: (receta.data ?? []) as readonly RenglonDeReceta[],
  }
}
