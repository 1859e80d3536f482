type Original = typeof import('@supabase/storage-js/dist/index.mjs')
type Cubo = Readonly<Record<string, (...datos: unknown[]) => Promise<unknown>>>

/**
 * Takes the place of the library's part for files in the client's build, and brings it with the first file: whoever
 * only looks at a restaurant's site never loads it.
 */
export class StorageClient {
  readonly #datos: ConstructorParameters<Original['StorageClient']>

  constructor(...datos: ConstructorParameters<Original['StorageClient']>) {
    this.#datos = datos
  }

  from(cubo: string): Cubo {
    return new Proxy<Cubo>(
      {},
      {
        get:
          (_, metodo: string) =>
          async (...datos: unknown[]) => {
            try {
              const { StorageClient: Almacen } = await import('@supabase/storage-js/dist/index.mjs')
              const original = new Almacen(...this.#datos).from(cubo) as unknown as Cubo
              return await original[metodo]?.(...datos)
            } catch (error) {
              // Without network the part itself may not come: told as the library tells a failed call.
              return { data: null, error }
            }
          },
      },
    )
  }
}

export class StorageApiError extends Error {}
