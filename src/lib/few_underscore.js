/**
 * The functions of Underscore that Backbone and the client use, each imported from its own file,
 * since the library's index would bring in all of them. Backbone's models and collections lack the
 * methods that nobody calls, such as "chain" and "groupBy".
 */
export { default as clone } from "underscore/modules/clone.js";
export {
  default as contains,
  default as include,
  default as includes,
} from "underscore/modules/contains.js";
export { default as create } from "underscore/modules/create.js";
export { default as defaults } from "underscore/modules/defaults.js";
export { default as defer } from "underscore/modules/defer.js";
export { default as each, default as forEach } from "underscore/modules/each.js";
export { default as escape } from "underscore/modules/escape.js";
export { default as all, default as every } from "underscore/modules/every.js";
export { default as extend } from "underscore/modules/extend.js";
export { default as filter, default as select } from "underscore/modules/filter.js";
export { default as detect, default as find } from "underscore/modules/find.js";
export { default as findIndex } from "underscore/modules/findIndex.js";
export { default as first, default as head, default as take } from "underscore/modules/first.js";
export { default as functions } from "underscore/modules/functions.js";
export { default as has } from "underscore/modules/has.js";
export { default as indexOf } from "underscore/modules/indexOf.js";
export { default as invert } from "underscore/modules/invert.js";
export { default as isArray } from "underscore/modules/isArray.js";
export { default as isEmpty } from "underscore/modules/isEmpty.js";
export { default as isEqual } from "underscore/modules/isEqual.js";
export { default as isFunction } from "underscore/modules/isFunction.js";
export { default as isObject } from "underscore/modules/isObject.js";
export { default as isRegExp } from "underscore/modules/isRegExp.js";
export { default as isString } from "underscore/modules/isString.js";
export { default as iteratee } from "underscore/modules/iteratee.js";
export { default as keys } from "underscore/modules/keys.js";
export { default as last } from "underscore/modules/last.js";
export { default as lastIndexOf } from "underscore/modules/lastIndexOf.js";
export { default as collect, default as map } from "underscore/modules/map.js";
export { default as mapObject } from "underscore/modules/mapObject.js";
export { default as matches } from "underscore/modules/matcher.js";
export { default as omit } from "underscore/modules/omit.js";
export { default as once } from "underscore/modules/once.js";
export { default as pairs } from "underscore/modules/pairs.js";
export { default as partition } from "underscore/modules/partition.js";
export { default as pick } from "underscore/modules/pick.js";
export { default as range } from "underscore/modules/range.js";
export {
  default as foldl,
  default as inject,
  default as reduce,
} from "underscore/modules/reduce.js";
export { default as reject } from "underscore/modules/reject.js";
export { default as drop, default as rest, default as tail } from "underscore/modules/rest.js";
export { default as result } from "underscore/modules/result.js";
export { default as size } from "underscore/modules/size.js";
export { default as any, default as some } from "underscore/modules/some.js";
export { default as sortBy } from "underscore/modules/sortBy.js";
export { default as toArray } from "underscore/modules/toArray.js";
export { default as uniqueId } from "underscore/modules/uniqueId.js";
export { default as values } from "underscore/modules/values.js";
