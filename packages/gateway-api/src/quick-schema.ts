import { z } from './z';

// The schema library is fast when it may compile code from text, which the page's security policy forbids. Without
// that, it spends most of its time preparing for errors that hardly ever occur. So large lists are read by plain
// functions, one for each part of their schema. A part that is not known here, and every value that does not fit, still
// goes through the library, so that results and errors are always its own.

/** Returns the value as the schema reads it, or `INVALID`. */
type Read = (value: unknown) => unknown;

// Read one by one: destructuring the library's namespace would put all of it into the page, every language included.
const INVALID = z.INVALID;
const isObject = z.util.isObject;
const isPlainObject = z.util.isPlainObject;

const quickSchemas = new WeakMap<z.ZodType, z.ZodType>();

/** Returns the same schema, several times as fast on values that fit. Recursive schemas are returned unchanged. */
export function quick<T>(schema: z.ZodType<T>): z.ZodType<T> {
  const known = quickSchemas.get(schema);
  if (known) return known as z.ZodType<T>;
  const made = z.core.isRecursiveSchema(schema)
    ? schema
    : z.withParser(schema, readerOf(schema) as (value: unknown) => T);
  quickSchemas.set(schema, made);
  return made;
}

function readerOf(schema: z.core.$ZodType): Read {
  return quickReaderOf(schema as z.core.$ZodTypes) ?? libraryReaderOf(schema);
}

function libraryReaderOf(schema: z.core.$ZodType): Read {
  return (value) => {
    const parsed = z.safeParse(schema, value);
    return parsed.success ? parsed.data : INVALID;
  };
}

/** Returns undefined for a schema that only the library can read. */
function quickReaderOf(schema: z.core.$ZodTypes): Read | undefined {
  const { def } = schema._zod;
  if ('coerce' in def) return undefined;
  if (def.checks?.length) return def.type === 'number' && !('format' in def) ? minimumReader(def.checks) : undefined;
  switch (def.type) {
    case 'string': {
      if (!('format' in def)) return (value) => (typeof value === 'string' ? value : INVALID);
      const { pattern } = schema._zod as z.core.$ZodStringFormatInternals;
      return def.format === 'guid' || def.format === 'date'
        ? (value) => (typeof value === 'string' && pattern.test(value) ? value : INVALID)
        : undefined;
    }
    case 'number':
      if (!('format' in def)) return (value) => (Number.isFinite(value) ? value : INVALID);
      return def.format === 'safeint' ? (value) => (Number.isSafeInteger(value) ? value : INVALID) : undefined;
    case 'boolean':
      return (value) => (typeof value === 'boolean' ? value : INVALID);
    case 'unknown':
      return (value) => value;
    case 'enum':
    case 'literal': {
      const values: ReadonlySet<unknown> = new Set(schema._zod.values);
      return (value) => (values.has(value) ? value : INVALID);
    }
    case 'nullable': {
      const read = readerOf(def.innerType);
      return (value) => (value === null ? null : read(value));
    }
    case 'optional': {
      if (def.innerType._zod.optin === 'defaulted' || schema._zod.traits.has('$ZodExactOptional')) return undefined;
      const read = readerOf(def.innerType);
      return (value) => (value === undefined ? undefined : read(value));
    }
    case 'default': {
      const read = readerOf(def.innerType);
      return (value) => {
        const result = value === undefined ? undefined : read(value);
        return result === undefined ? def.defaultValue : result;
      };
    }
    case 'catch': {
      if (!(z.util.CONSTANT_CATCH in def.catchValue)) return undefined;
      const fallback = def.catchValue({} as z.core.$ZodCatchCtx);
      const read = readerOf(def.innerType);
      return (value) => {
        const result = read(value);
        return result === INVALID ? fallback : result;
      };
    }
    case 'transform':
      return def.transform.length > 1 ? undefined : transformReader(def.transform as Read);
    case 'pipe': {
      if (def.transform) return undefined;
      const [first, second] = [readerOf(def.in), readerOf(def.out)];
      return (value) => {
        const result = first(value);
        return result === INVALID ? INVALID : second(result);
      };
    }
    case 'array':
      return arrayReader(readerOf(def.element));
    case 'record':
      return isPlainString(def.keyType) ? recordReader(readerOf(def.valueType)) : undefined;
    case 'object':
      if (def.catchall && def.catchall._zod.def.type !== 'never') return undefined;
      return objectReader(def.shape, def.catchall !== undefined);
    case 'union':
      if ('discriminator' in def) return taggedUnionReader(def as z.core.$ZodDiscriminatedUnionDef);
      return def.inclusive === false ? undefined : unionReader(def.options.map(readerOf));
    default:
      return undefined;
  }
}

function isPlainString(schema: z.core.$ZodType) {
  const { def } = schema._zod;
  return def.type === 'string' && !def.checks?.length && !('format' in def) && !('coerce' in def);
}

function minimumReader(checks: readonly z.core.$ZodCheck<never>[]): Read | undefined {
  const [{ check, value: minimum, inclusive }, ...others] = checks.map(({ _zod }) => _zod.def) as [
    z.core.$ZodCheckGreaterThanDef,
  ];
  if (others.length > 0 || check !== 'greater_than' || !inclusive) return undefined;
  return (value) => (Number.isFinite(value) && (value as number) >= (minimum as number) ? value : INVALID);
}

function transformReader(transform: Read): Read {
  return (value) => {
    const result = transform(value);
    return result instanceof Promise ? INVALID : result; // the library then throws the right error
  };
}

function arrayReader(read: Read): Read {
  return (value) => {
    if (!Array.isArray(value)) return INVALID;
    const list = new Array(value.length);
    for (let i = 0; i < value.length; i++) {
      list[i] = read(value[i]);
      if (list[i] === INVALID) return INVALID;
    }
    return list;
  };
}

function recordReader(read: Read): Read {
  return (value) => {
    if (!isPlainObject(value)) return INVALID;
    const record: Record<string, unknown> = {};
    for (const key of Object.keys(value)) {
      if (key === '__proto__') continue;
      const entry = read(value[key]);
      if (entry === INVALID) return INVALID;
      record[key] = entry;
    }
    return record;
  };
}

function objectReader(shape: z.core.$ZodShape, isClosed: boolean): Read {
  // Parallel lists are the fastest to loop over.
  const keys = Object.keys(shape);
  const known = new Set(keys);
  const members = Object.values(shape);
  const reads = members.map(readerOf);
  const staysAbsent = members.map(({ _zod }) => _zod.optin === 'optional' && _zod.optout === 'optional');
  const isRequired = members.map(({ _zod }) => _zod.optin === undefined);
  const isDefaulted = members.map(({ _zod }) => _zod.optin === 'defaulted' && _zod.optout !== 'optional');
  return (value) => {
    if (!isObject(value)) return INVALID;
    if (isClosed) for (const key in value) if (!known.has(key)) return INVALID;
    const object: Record<string, unknown> = {};
    for (let i = 0; i < keys.length; i++) {
      const key = keys[i] as string;
      const input = value[key];
      const isAbsent = input === undefined && !(key in value);
      if (isAbsent && staysAbsent[i]) continue;
      const member = isAbsent && isRequired[i] ? INVALID : reads[i]?.(input);
      if (member === INVALID) return INVALID;
      if (member !== undefined || !isAbsent || isDefaulted[i]) object[key] = member;
    }
    return object;
  };
}

function taggedUnionReader({ options, discriminator }: z.core.$ZodDiscriminatedUnionDef): Read | undefined {
  const reads = new Map<unknown, Read>();
  for (const option of options) {
    const read = readerOf(option);
    for (const tag of option._zod.propValues?.[discriminator] ?? []) reads.set(tag, read);
  }
  // When the tag may be missing, the library has to choose the record.
  if (reads.has(undefined)) return undefined;
  return (value) => {
    const read = isObject(value) ? reads.get(value[discriminator]) : undefined;
    return read ? read(value) : INVALID;
  };
}

function unionReader(reads: readonly Read[]): Read {
  return (value) => {
    for (const read of reads) {
      const result = read(value);
      if (result !== INVALID) return result;
    }
    return INVALID;
  };
}
